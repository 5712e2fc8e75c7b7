import { StateHolder } from '#common/state_holder.ts'
import type { Recent } from '#src/server_answers/recent.ts'
import { type ContinueListeningSession, carriesOn } from './continue_listening_session.ts'

/** Starting: the user has asked for it, and the phone is about to play it. */
export type ContinueListeningState =
  | { readonly type: 'none'; readonly session?: undefined }
  | { readonly type: 'available' | 'starting'; readonly session: ContinueListeningSession }

/** Where an offer is seen. */
export type ContinueListeningSurface = 'lumo' | 'carPlay' | 'androidAuto'

/** Offers to go on with what plays in another place. It doesn't ask the server yet, so there is no offer. */
export class ContinueListeningCubit extends StateHolder<ContinueListeningState> {
  constructor() {
    super({ type: 'none' })
  }

  /** Looks for something to offer; false when that failed. */
  async refresh(): Promise<boolean> {
    return true
  }

  /** Says whether it plays. */
  async play(_surface: ContinueListeningSurface): Promise<boolean> {
    return this.state.type === 'starting'
  }

  async dismiss(session: ContinueListeningSession): Promise<void> {
    const { session: offered } = this.state
    if (offered && (offered === session || carriesOn(offered, session))) this.emit({ type: 'none' })
  }

  reportShown(_session: ContinueListeningSession, _surface: ContinueListeningSurface): void {}
}

const seedKinds = {
  artistRadio: ({ artist }: Recent) => artist?.artistId,
  albumRadio: ({ album }: Recent) => album?.albumId,
  trackRadio: ({ track }: Recent) => track?.trackId,
  genreRadio: ({ genre }: Recent) => genre?.name,
  playArtist: () => undefined,
}

function standsFor({ standsFor, albumId, radioSeed }: ContinueListeningSession, recent: Recent): boolean {
  const isRadio = recent.type === 'radio'
  if (standsFor === 'album') return !isRadio && albumId !== undefined && recent.album?.albumId === albumId
  if (standsFor !== 'radio' || !radioSeed) return false
  return isRadio && seedKinds[radioSeed.type](recent) === radioSeed.objectId
}

/** What was played of late, without what the offer is about. */
export const playedBesideContinue = (
  recents: readonly Recent[],
  { session }: ContinueListeningState,
): readonly Recent[] => (session ? recents.filter(recent => !standsFor(session, recent)) : recents)
