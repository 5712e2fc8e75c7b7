/*
 * Lists the server's profiles as tiles and passes a tapped one to the onboarding step. The list is
 * read from the core's profile manager, which the component follows, so that it redraws when the
 * manager reports a change. Whether a choice was taken is judged by the core's profile right
 * afterwards, and a toast tells when it wasn't.
 */
import type { Profile } from '#src/database/profile.ts'
import { HeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { ProfileSelectionState } from '#src/onboarding/profile_steps.ts'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { ProfileTile } from '#src/ui/objects/profile_tile.tsx'
import { Carousel } from '#src/ui/scrolling/carousel.tsx'
import { ToastBar } from '#src/ui/toasts/toasts.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** Asks who of the server's users is listening. */
export function OnboardingProfileSelectionPage({ state }: { state: ProfileSelectionState }) {
  return (
    <View style={{ paddingTop: 36, gap: 16 }}>
      <HeadingText headingType="heading4" colorId={colorIds.sectionTitle} alignment="center">
        {useS().whoIsListeningToday}
      </HeadingText>
      <Profiles state={state} />
    </View>
  )
}

function Profiles({ state }: { state: ProfileSelectionState }) {
  const context = useViewContext()
  const s = useS()
  const { core } = state
  const { isWideScreen } = useAppUiConfiguration()
  useListenable(core.profileManager)
  const select = (profile: Profile) => {
    // Has to come before the comparison, which reads what this call left in the core. The check
    // doesn't wait: a profile that is set only later counts as not taken here. With no profile
    // set, the id is undefined and the toast is shown.
    state.profileSelected(profile)
    // The server may not take it, for a moment or for good.
    if (core.profile?.profileId !== profile.profileId)
      ToastBar.showErrorToast(context, s.somethingWentWrong, { subTitle: s.pleaseTryAgain })
  }
  // toReversed makes a new array, so the manager's own list keeps its order. Ada, Grace is shown
  // as Grace, Ada.
  const tiles = core.profileManager.profiles
    .toReversed()
    .map(profile => (
      <ProfileTile key={profile.profileId} profile={profile} core={core} onTap={() => select(profile)} />
    ))
  // Narrow screens scroll sideways in one line. The padding of 40 matches the inset of most other
  // steps, which this page doesn't get from pageInset.
  if (!isWideScreen) return <Carousel height={150} items={tiles} itemWidth={106} startPadding={40} />
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 16 }}>{tiles}</View>
  )
}
