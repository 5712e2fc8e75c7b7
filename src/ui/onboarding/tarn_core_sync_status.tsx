/*
 * Tells the user during onboarding how the first synchronisation stands, and renders nothing once
 * it has completed. A plain function turns the core's state and the server's last status into a
 * title, with a second line and a link in some cases; the component adds an icon and lays the
 * result out. Since the component listens to the core, each of its notifications picks the words
 * afresh.
 */
import type { Core } from '#src/core/core.ts'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type { SyncResponseStatus } from '#src/records/sync_response_status.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { WaitingStatusIcon } from './onboarding_chrome.tsx'
import { TarnCoreOperationStatusIcon } from './operation_status_icon.tsx'

/**
 * Just the fields that the choice of words reads, so a plain object with these three is enough to
 * call it.
 */
type SyncingCore = Pick<Core, 'isSyncInProgress' | 'initialSyncFailed' | 'syncFailureReason'>

interface StatusDescription {
  readonly title: string
  readonly subTitle?: string
  /** A page of the web that tells more. */
  readonly linkTarget?: () => string
}

/** What to say about the first synchronisation, as long as it hasn't brought the library. */
export function statusDescriptionStrings(
  s: S,
  core: SyncingCore,
  status: SyncResponseStatus | undefined,
): StatusDescription {
  // The order of the checks is the rule: a running synchronisation outranks an earlier failure.
  // With `isSyncInProgress` true and `syncFailureReason` still 'outOfMemory', the title is the
  // syncing one.
  if (core.isSyncInProgress) return { title: s.syncingWithTarnServerForTheFirstTime }
  if (core.syncFailureReason === 'outOfMemory')
    return {
      title: s.thereWasAProblemSyncingToYourPhone,
      subTitle: s.moreInfo,
      linkTarget: webLinks.syncFailureHelp,
    }
  if (core.syncFailureReason === 'insufficientStorage')
    return { title: s.notEnoughStorage, subTitle: s.freeUpSomeStorageAndTryAgain }
  // Reached only when neither storage nor memory is to blame, so those reasons win over
  // 'coreUpdateRequired' if both hold.
  if (status === 'coreUpdateRequired') return { title: s.yourTarnServerRequiresAnUpdate }
  return { title: s.somethingWentWrongWhileSyncingToYourTarnServer }
}

/** `status` is that of the server's last answer to a synchronisation. */
export function TarnCoreSyncStatus({ core, status }: { core: Core; status: SyncResponseStatus | undefined }) {
  const s = useS()
  // Stands before the early return because hooks must run in the same order on each render.
  useListenable(core)
  if (core.initialSyncCompleted) return null
  const description = statusDescriptionStrings(s, core, status)
  // The title is the key: another title mounts a new row, while changes under the same title
  // update the row in place.
  return (
    <AnimatedContentSwapper alignment="fill">
      <View key={description.title} style={{ flexDirection: 'row', alignItems: 'center', gap: 9 }}>
        {core.isSyncInProgress ? (
          <WaitingStatusIcon />
        ) : (
          core.initialSyncFailed && <TarnCoreOperationStatusIcon status="failure" />
        )}
        <Description {...description} />
      </View>
    </AnimatedContentSwapper>
  )
}

/**
 * A link needs a `subTitle` to carry it: `linkTarget` alone shows nothing, and `subTitle` alone is
 * plain text.
 */
function Description({ title, subTitle, linkTarget }: StatusDescription) {
  return (
    <View style={{ flex: 1, gap: 2 }}>
      <BodyText bodyTextType="bodyText2" highlightValue colorId={colorIds.sectionTitle}>
        {title}
      </BodyText>
      {subTitle &&
        (linkTarget ? (
          <MultiRunStyledText
            styleRunSpecs={[
              {
                text: subTitle,
                textThemeId: textThemeIds.body('bodyText3'),
                linkThemeId: styleIds.textLink.fixedWhite,
                onTap: () => openWebPage(linkTarget()),
              },
            ]}
          />
        ) : (
          <BodyText bodyTextType="bodyText3" colorId={colorIds.sectionTitle}>
            {subTitle}
          </BodyText>
        ))}
    </View>
  )
}
