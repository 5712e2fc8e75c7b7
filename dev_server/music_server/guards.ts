import { openSealed, seal } from '#common/boxes.ts'
import { Refusal } from '../http/answers.ts'
import { type Guard, routesBehind } from '../http/routes.ts'
import type { MusicServer } from './music_server.ts'

/** A phone with a keypair of this server: its body comes sealed, and so go the JSON answers. */
const sealed: Guard<MusicServer> = (request, server) => {
  const keypairId = request.headers['x-tarnmobile-keypair-id']
  const keypair = typeof keypairId === 'string' ? server.cloud.keypairs.byId(keypairId) : undefined
  if (!keypair || keypair.coreId !== server.coreId) throw new Refusal(401, 'The keypair is not known')
  const receiveKey = Buffer.from(keypair.receiveKey, 'hex')
  return {
    body: request.body.length > 0 ? opened(request.body, keypair.transmit) : request.body,
    seal: { keypairId: String(keypairId), close: content => seal(content, receiveKey) },
    userId: keypair.userId,
  }
}

function opened(body: Uint8Array, { publicKey, privateKey }: { publicKey: string; privateKey: string }) {
  try {
    return openSealed(body, Buffer.from(publicKey, 'hex'), Buffer.from(privateKey, 'hex'))
  } catch {
    throw new Refusal(400, 'The body is not sealed for the keypair')
  }
}

/** Pictures and sound, whose addresses are asked for by players that know no keys. */
const open: Guard<MusicServer> = ({ body }) => ({ body })

export const openTo = { phones: routesBehind(sealed), players: routesBehind(open) }
