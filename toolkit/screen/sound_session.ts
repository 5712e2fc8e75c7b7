import type { MediaButton, MediaSession, SoundReport } from '#common/sound.ts'

const buttons: Readonly<Record<MediaButton, MediaSessionAction>> = {
  play: 'play',
  pause: 'pause',
  stop: 'stop',
  next: 'nexttrack',
  previous: 'previoustrack',
}

/** The least that browsers don't take for silence, and nobody hears: a direct current of 1/2048 of the loudest. */
const nearlySilent = 16

/** A quarter of a minute in which nothing is to be heard. */
function silence(): string {
  const size = 2 * 8000 * 15
  const file = new DataView(new ArrayBuffer(44 + size))
  const write = (at: number, text: string) => {
    for (let index = 0; index < text.length; index++) file.setUint8(at + index, text.charCodeAt(index))
  }
  write(0, 'RIFF')
  file.setUint32(4, 36 + size, true)
  write(8, 'WAVEfmt ')
  file.setUint32(16, 16, true)
  file.setUint16(20, 1, true)
  file.setUint16(22, 1, true)
  file.setUint32(24, 8000, true)
  file.setUint32(28, 2 * 8000, true)
  file.setUint16(32, 2, true)
  file.setUint16(34, 16, true)
  write(36, 'data')
  file.setUint32(40, size, true)
  new Int16Array(file.buffer, 44).fill(nearlySilent)
  return URL.createObjectURL(new Blob([file], { type: 'audio/wav' }))
}

let element: HTMLAudioElement | undefined
/** By the system's player: Firefox then forgets the music until the element is loaded anew, and only starts that. */
let isStopped = false

/**
 * Shows in the system's own player what plays, and takes its buttons. Browsers give one only to a page with a playing
 * audio element, hence one that plays nothing along with the music. Some leave out what is wholly silent.
 */
export function showMediaSession(session: MediaSession, report: (report: SoundReport) => void): void {
  const { mediaSession } = navigator
  if (session.state === 'playing') {
    if (!element) {
      element = new Audio(silence())
      element.loop = true
      element.onplay = () => {
        if (isStopped) report({ type: 'button', button: 'play' })
      }
    }
    if (isStopped) element.load()
    isStopped = false
    element.play().catch(() => {})
  } else element?.pause()
  mediaSession.playbackState = session.state
  mediaSession.metadata =
    session.state === 'none'
      ? null
      : new MediaMetadata({
          title: session.title,
          artist: session.artist,
          album: session.album,
          artwork: session.artwork
            ? [{ src: session.artwork.address, type: session.artwork.mimeType, sizes: '512x512' }]
            : [],
        })
  for (const [button, action] of Object.entries(buttons) as [MediaButton, MediaSessionAction][]) {
    const press = () => {
      isStopped ||= button === 'stop'
      report({ type: 'button', button })
    }
    mediaSession.setActionHandler(action, session.buttons.includes(button) ? press : null)
  }
  mediaSession.setActionHandler(
    'seekto',
    session.canSeek
      ? ({ seekTime = 0 }) => report({ type: 'seekButton', at: Math.round(seekTime * 1000) })
      : null,
  )
}

/** Browsers may have refused to play an element before the page was touched. */
export function touchMediaSession(): void {
  const isMissing = navigator.mediaSession.playbackState === 'playing' && element?.paused
  if (isMissing) element?.play().catch(() => {})
}

/** Where the system's player shows the music to be; nowhere in what has no end. */
export function showMediaPosition(position: number, length: number | undefined): void {
  navigator.mediaSession.setPositionState(
    length === undefined
      ? undefined
      : { duration: length / 1000, position: Math.min(position, length) / 1000 },
  )
}
