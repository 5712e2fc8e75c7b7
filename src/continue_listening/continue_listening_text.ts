import type { S } from '#src/l10n/s.ts'
import { type ContinueListeningSession, remainingTrackIds } from './continue_listening_session.ts'

/** A piece of a line of text. */
export interface ContinueListeningLinePart {
  readonly text: string
  /** Of somebody, or of a radio. */
  readonly isName: boolean
}

/** Stands for the names until the translated sentence around them is known. */
const gap = '\ue000'

const plain = (text: string): ContinueListeningLinePart[] => (text ? [{ text, isName: false }] : [])

function sentenceOf(s: S, { form, names }: NonNullable<ContinueListeningSession['line']>): string {
  switch (form) {
    case 'withNames':
      return s.continueWithArtists(gap)
    case 'withNamesAndMore':
      return s.continueWithArtistsListAndMore(gap)
    case 'namesAndMore':
      return names.length > 1 ? s.continueArtistsListAndMore(gap) : s.continueArtistsAndMore(gap)
    case 'radio':
      return s.continueRadioName(gap)
  }
}

/** What older servers leave to the phone. */
function lineOf(s: S, { standsFor, artists, subtitle, title, radioSeed }: ContinueListeningSession): string {
  if (standsFor !== 'radio')
    return artists.length < 2 ? subtitle : s.continueWithArtists(artists.map(({ name }) => name).join(', '))
  if (title === undefined) return s.tarnRadio
  return radioSeed?.type === 'playArtist' ? s.continueWithArtists(title) : s.continueWithArtistsAndMore(title)
}

function radioName(s: S, { title, radioSeed }: ContinueListeningSession): string {
  if (title === undefined) return s.tarnRadio
  return radioSeed?.type === 'playArtist' ? title : s.continueRadioName(title)
}

/** What is said about a session. */
export const ContinueListeningText = {
  /** Whose music it is. */
  musicLineParts(session: ContinueListeningSession, s: S): ContinueListeningLinePart[] {
    const { line } = session
    if (!line) return plain(lineOf(s, session))
    const [before = '', after = ''] = sentenceOf(s, line).split(gap)
    const names = line.names.flatMap((text, index) => [
      ...(index > 0 ? plain(', ') : []),
      { text, isName: true },
    ])
    return [...plain(before), ...names, ...plain(after)]
  },

  musicLine: (session: ContinueListeningSession, s: S): string =>
    ContinueListeningText.musicLineParts(session, s)
      .map(({ text }) => text)
      .join(''),

  /** How much there is still to hear. */
  leftText: (session: ContinueListeningSession, s: S): string =>
    session.standsFor === 'radio'
      ? radioName(s, session)
      : s.continueTracksLeft(remainingTrackIds(session).length),

  spokenDetail: (session: ContinueListeningSession, s: S): string =>
    `${session.zoneName}, ${ContinueListeningText.leftText(session, s)}`,
}
