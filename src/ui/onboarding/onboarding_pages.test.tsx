import { expect, test } from 'vitest'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { settle } from '#common/testing/virtual_clock.ts'
import { Profile } from '#src/database/profile.ts'
import { Locale } from '#src/l10n/locale.ts'
import { S } from '#src/l10n/s.ts'
import type { ProfileSelectionState } from '#src/onboarding/profile_steps.ts'
import { mountPage } from '#src/ui/toasts/testing/mount_page.tsx'
import { OnboardingProfileSelectionPage } from './profile_selection_page.tsx'
import { statusDescriptionStrings } from './tarn_core_sync_status.tsx'

// The first row has both a sync in progress and a failure reason, which pins down that progress is
// what gets told. The last has neither reason nor answer, and so covers the general text.
test.each([
  [
    { isSyncInProgress: true, syncFailureReason: 'outOfMemory' },
    'ok',
    /^Syncing with Tarn Server/,
    undefined,
  ],
  [{ syncFailureReason: 'outOfMemory' }, 'ok', /^There was a problem syncing/, 'More info'],
  [{ syncFailureReason: 'insufficientStorage' }, 'ok', /^Not enough storage/, /^Free up some storage/],
  [{ syncFailureReason: 'other' }, 'coreUpdateRequired', /requires an update$/, undefined],
  [{}, undefined, /^Something went wrong while syncing/, undefined],
] as const)(
  'of a first synchronisation that is %o, last answered %s, it is said: %s',
  (core, status, title, subTitle) => {
    const s = S.load(new Locale('en'))
    // Each row names only what differs from an idle sync. The spread comes last, so that its
    // values win over these defaults.
    const state = { isSyncInProgress: false, initialSyncFailed: false, syncFailureReason: undefined, ...core }
    const texts = statusDescriptionStrings(s, state, status)
    expect(texts.title).toMatch(title)
    // An undefined subtitle in a row is an expectation too: there must be none.
    if (subTitle) expect(texts.subTitle).toMatch(subTitle)
    else expect(texts.subTitle).toBeUndefined()
  },
)

test('somebody whose profile the server refuses is told so, and can try again', async () => {
  const asked: string[] = []
  const profileManager = Object.assign(new ChangeNotifier(), {
    profiles: ['Ada', 'Grace'].map(name => new Profile({ profileId: name, name })),
    selectProfile: (id: string) => asked.push(id),
  })
  // The profile stays undefined whatever is tapped. The page therefore finds it different from
  // 'Grace' and shows the toast. As profileSelected does nothing, the id in `asked` has to come by
  // way of the tile.
  const state = { core: { profileManager, profile: undefined }, profileSelected: () => {} }
  const screen = mountPage(
    <OnboardingProfileSelectionPage state={state as unknown as ProfileSelectionState} />,
  )
  // Last profile first, and each text starts with the initial from the tile's picture: G and Grace
  // make 'GGrace'.
  expect(screen.allById('profile_tile').map(({ text }) => text)).toEqual(['GGrace', 'AAda'])
  await screen.tap('Grace')
  await settle()
  expect(asked).toEqual(['Grace'])
  expect(screen.byId('toast_bar').text).toContain('Please try again')
})
