import { assignedId, entity, fill, type Given, integer, text } from './entity.ts'

/** Up to where the library is synchronised. There is one. */
export class Token {
  id = 0
  token = ''

  constructor(fields?: Given<Token, 'token'>) {
    fill(this, fields)
  }
}

/** Up to where the presets are synchronised with the maker's cloud. There is one. */
export class CloudSyncToken {
  id = 0
  token = ''

  constructor(fields?: Given<CloudSyncToken, 'token'>) {
    fill(this, fields)
  }
}

/** Up to which edit the server may have heard of the phone's: its answer can have been lost. There is one. */
export class LastToldEdit {
  id = 0
  editId = 0

  constructor(fields?: Given<LastToldEdit, 'id' | 'editId'>) {
    fill(this, fields)
  }
}

export const tokenEntity = entity(import.meta.url, Token, 57, '5544112068901301231', [
  integer('id', 1, '8203399399978967095'),
  text('token', 2, '8275858317257405664'),
])

export const cloudSyncTokenEntity = entity(import.meta.url, CloudSyncToken, 47, '8600944833652817918', [
  integer('id', 1, '9059011042339722095'),
  text('token', 2, '7679395160486222445'),
])

export const lastToldEditEntity = entity(import.meta.url, LastToldEdit, 60, '7611467630262165662', [
  integer('id', 1, '1977327945030661677', assignedId),
  integer('editId', 2, '6825907909816096013'),
])
