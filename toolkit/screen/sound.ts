import { noMediaSession, type SoundCommand, type SoundReport } from '#common/sound.ts'
import { rootId } from '../protocol.ts'
import { connection, pageCommands } from './screen.ts'
import { SoundPlayer } from './sound_player.ts'
import { showMediaPosition, showMediaSession, touchMediaSession } from './sound_session.ts'

const notice = 'Touch the screen to hear the music.'

/** In milliseconds: so long before a page is left, the browser may break off its requests; longer where it says so. */
const leavingTime = 1000
const longestLeaving = 10_000
let leavingSince = Number.NEGATIVE_INFINITY
/** How often it was left, or the phone was lost. */
let partings = 0

const tell = (report: SoundReport | { type: 'ready' }) => connection().emit(rootId, 'onSound', { ...report })

/** As the phone was last told. */
let wasHeldBack = false

const volumes = { volume: 1, phoneVolume: 1 }

const player = new SoundPlayer(
  report => {
    if (report.type === 'time') showMediaPosition(report.at, player.sound?.lengthMs)
    if (report.type === 'failed' && report.reason === 'slow') tellUnlessLeft(report)
    else tell(report)
  },
  isHeldBack => {
    if (isHeldBack !== wasHeldBack) connection().emit(rootId, 'onSoundHeldBack', isHeldBack)
    wasHeldBack = isHeldBack
    const { dataset } = document.body
    if (isHeldBack) dataset.notice ??= notice
    else if (dataset.notice === notice) delete dataset.notice
  },
)

export function followTouchesForSound(): void {
  const touch = () => {
    player.touch()
    touchMediaSession()
  }
  addEventListener('pointerup', touch, true)
  addEventListener('keydown', touch, true)
}

/** The phone may send what plays. */
export const offerSound = (): void => tell({ type: 'ready' })

function part(): void {
  partings++
  player.queue(undefined)
  player.stop()
}

/** Without the phone nobody says what plays, and another page may play it. */
export function endSound(): void {
  part()
  showMediaSession(noMediaSession, tell)
}

/** What can't be fetched because the page is being left would end the music. */
function tellUnlessLeft(report: SoundReport): void {
  const before = partings
  const leavingFor = performance.now() - leavingSince
  setTimeout(
    () => {
      if (partings === before) tell(report)
    },
    Math.max(leavingTime, longestLeaving - leavingFor),
  )
}

// The next page may take its time, as from a phone that is busy.
addEventListener('beforeunload', () => {
  leavingSince = performance.now()
})
addEventListener('pagehide', part)
// By "Back", browsers may bring it back as it was.
addEventListener('pageshow', ({ persisted }) => {
  if (persisted) offerSound()
})

pageCommands.sound = (command: SoundCommand) => {
  switch (command.type) {
    case 'play':
      showMediaPosition(command.at, command.sound.lengthMs)
      return player.play(command.sound, command.at, command.isPaused)
    case 'queue':
      return player.queue(command.sound)
    case 'pause':
      return player.pause(command.isPaused)
    case 'seek':
      return player.seek(command.id, command.at)
    case 'stop':
      return player.stop(command.id)
    case 'volume':
    case 'phoneVolume':
      volumes[command.type] = command.level
      player.volume = volumes.volume * volumes.phoneVolume
      return
    case 'process':
      return player.process(command.processing)
    case 'level':
      for (const { id, gainDb } of command.gainsDb) player.level(id, gainDb)
      return
    case 'session':
      return showMediaSession(command.session, tell)
  }
}
