/*
 * Shows the listen-later list on the home page: a title with a button to the whole list, and below
 * it the unplayed items, an introduction, or a word that nothing is left. The section follows the
 * preferences, the manager and the cubit, and derives one display mode from them, which decides on
 * the separator and the content. Loading isn't a mode and is checked apart. The hint text is
 * exported on its own, with its icon colour and automation ids left to the caller.
 */
import { di } from '#common/service_locator.ts'
import { SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { StandardSeparator } from '#src/design_system/controls/separators.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, SerifHeadingText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { MultiRowScrollView } from '#src/design_system/controls/tiles/tile_grids.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { inCapitals } from '#src/l10n/in_capitals.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { albumBadgeTypes } from '#src/library/display/album_badges.ts'
import type { ListenLaterCubit, ListenLaterState } from '#src/library/listen_later/listen_later_cubit.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { AnimatedAxisScaleVisibility } from '#src/ui/layout/animated_visibility.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useSectionPadding } from '#src/ui/layout/section_parameters.tsx'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useListenable, useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { type AlbumBadgeSetConfig, albumBadgeSetConfigKey } from '../album_badge_set.tsx'
import { ListenLaterBackgroundContainer, type ListenLaterItem, ListenLaterRow } from './listen_later_row.tsx'

/**
 * A state that is a string, such as 'loading', holds no items and gives an empty list. Items with
 * another status, such as 'played', are left out though they are still in the state.
 */
const unplayedOf = (state: ListenLaterState): readonly ListenLaterItem[] =>
  typeof state === 'string' ? [] : state.filter(item => item.getStatus() === 'listenLater')

export type ListenLaterDisplayMode = 'introduction' | 'list' | 'upToDate'

/** What the home page shows of the list. */
function listenLaterDisplayMode(hasUsed: boolean, state: ListenLaterState): ListenLaterDisplayMode {
  // Comes before the state is looked at, so items in the state don't matter until the manager says
  // that the list has been used.
  if (!hasUsed) return 'introduction'
  // Of three items with two played, one is left, which gives 'list'; with all three played it is
  // 'upToDate'. A state that is a string has no items and gives 'upToDate' as well, so callers
  // that care about loading must check for it themselves.
  return unplayedOf(state).length > 0 ? 'list' : 'upToDate'
}

/** Wide screens don't say that there is nothing on the list. */
const isListenLaterBandHiddenOnWideScreen = (hasUsed: boolean, state: ListenLaterState): boolean =>
  listenLaterDisplayMode(hasUsed, state) === 'upToDate'

/** What the user wants to hear later, on the home page. */
export function ListenLaterSection({ cubit }: { cubit: ListenLaterCubit }) {
  const { listenLaterPreferences } = di.get(PreferencesManager)
  useListenable(listenLaterPreferences)
  const { listenLaterManager } = useCore()
  // `hasUsedListenLater` is read from the manager below, so the change from introduction to list
  // needs this.
  useListenable(listenLaterManager)
  const { isWideScreen } = useAppUiConfiguration()
  const padding = useSectionPadding()
  const state = useStateOf(cubit)
  const hasUsed = listenLaterManager.hasUsedListenLater
  // The early returns stand after the hooks, since React needs the same hooks in the same order at
  // each render.
  if (!listenLaterPreferences.showListenLaterOnHome) return null
  // While the list loads, the mode of somebody who has used it is 'upToDate', so a wide screen
  // shows nothing until unplayed items are there.
  if (isWideScreen && isListenLaterBandHiddenOnWideScreen(hasUsed, state)) return null
  const mode = listenLaterDisplayMode(hasUsed, state)
  // In the content, 'loading' is asked before the mode, which would otherwise say that nothing is
  // left. Its placeholder is 200 high, as the items are, so the list comes in without a jump. The
  // keys tell the swapper when the content is another one.
  return (
    <UiLogPoint sectionName="Listen Later">
      <View style={padding}>
        <ListenLaterBackgroundContainer>
          <TitleRow />
          <AnimatedAxisScaleVisibility visible={mode !== 'introduction'} axis="height">
            <StandardSeparator />
          </AnimatedAxisScaleVisibility>
          <AnimatedContentSwapper alignment="fill">
            {state === 'loading' ? (
              <View key="loading" style={{ height: 200 }} />
            ) : mode === 'list' ? (
              <Items key="list" items={unplayedOf(state)} />
            ) : (
              <Hint key={mode} mode={mode} />
            )}
          </AnimatedContentSwapper>
        </ListenLaterBackgroundContainer>
      </View>
    </UiLogPoint>
  )
}

function TitleRow() {
  const context = useViewContext()
  const s = useS()
  return (
    <View ref={context.ref} style={{ flexDirection: 'row', alignItems: 'center' }}>
      <SerifHeadingText
        headingType="heading3"
        maxTextLines={2}
        shrinkToFit
        wordsMustFit
        automationId="section_header_title"
        style={{ flex: 1 }}
      >
        {s.listenLater}
      </SerifHeadingText>
      <UiLogPoint itemDescription="More button">
        <SecondaryButton
          sizeCategory="small"
          automationId="section_header_more_listen_later"
          onTap={() => Navigate.viewAllListenLater(context)}
        >
          {inCapitals(s.more)}
        </SecondaryButton>
      </UiLogPoint>
    </View>
  )
}

/** On the coloured ground. */
const badgeConfig: AlbumBadgeSetConfig = {
  excludedBadgeTypes: new Set(['ListenLater']),
  colors: {
    ...Object.fromEntries(albumBadgeTypes.map(type => [type, colorIds.listenLaterBadge])),
    DownloadCompleteAlbumBadge: colorIds.accentHovered,
    DownloadQueuedAlbumBadge: colorIds.accentHovered,
    SmartDownloadCompleteAlbumBadge: colorIds.downloaded,
  },
}

/**
 * The badge settings are handed down through `Inherited`, so the rows needn't pass them on. Rows
 * are keyed by `objectId`, which must therefore be unique within the list.
 */
const Items = ({ items }: { items: readonly ListenLaterItem[] }) => (
  <Inherited of={albumBadgeSetConfigKey} value={badgeConfig}>
    <View style={{ height: 200 }}>
      <MultiRowScrollView childAspectRatio={0.35} startPadding={16} mainAxisSpacing={8}>
        {items.map(item => (
          <ListenLaterRow key={item.objectId} item={item} useContextMenu={false} isManaged={false} />
        ))}
      </MultiRowScrollView>
    </View>
  </Inherited>
)

/**
 * The type leaves out 'list', so the mode can be passed on as the `blockType` unchanged.
 */
function Hint({ mode }: { mode: Exclude<ListenLaterDisplayMode, 'list'> }) {
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <View style={{ paddingHorizontal: 16, paddingVertical: isWideScreen ? 32 : 8 }}>
      <ListenLaterHintTextBlock
        blockType={mode}
        titleAutomationId="home_listen_later_empty_title"
        bodyAutomationId="home_listen_later_empty_body"
      />
    </View>
  )
}

export interface ListenLaterHintTextBlockProps {
  /** What the list is for, or that there is nothing left on it. */
  blockType: 'introduction' | 'upToDate'
  /**
   * Matters to the introduction only, where it colours the picture within the text.
   */
  iconColorId?: string
  /**
   * This and the id of the body are set only in the 'upToDate' block; the introduction carries
   * neither.
   */
  titleAutomationId?: string
  bodyAutomationId?: string
}

export function ListenLaterHintTextBlock({
  blockType,
  iconColorId = colorIds.action,
  titleAutomationId,
  bodyAutomationId,
}: ListenLaterHintTextBlockProps) {
  const s = useS()
  return (
    <AnimatedContentSwapper alignment="fill">
      {blockType === 'introduction' ? (
        <View key="introduction" style={{ alignItems: 'center' }}>
          <SerifHeadingText headingType="heading4" alignment="center">
            {s.yourMusicalToDoList}
          </SerifHeadingText>
          <Instruction iconColorId={iconColorId} />
        </View>
      ) : (
        <View key="upToDate" style={{ alignItems: 'center', gap: 2 }}>
          <SerifHeadingText headingType="heading5" alignment="center" automationId={titleAutomationId}>
            {s.youreAllCaughtUp}
          </SerifHeadingText>
          <BodyText bodyTextType="bodyText1" alignment="center" automationId={bodyAutomationId}>
            {s.goFindMoreStuffToAddToListenLater}
          </BodyText>
        </View>
      )}
    </AnimatedContentSwapper>
  )
}

/**
 * Holds the place of the picture in the translated sentence. It must be a text that no translation
 * contains by itself, or the sentence would be split in the wrong place.
 */
const token = '<<ReplacementToken>>'

/** With a picture of the button that it speaks of. */
function Instruction({ iconColorId }: { iconColorId: string }) {
  const s = useS()
  const color = useThemeColor(iconColorId)
  // The translation decides where the picture stands: "Tap <<ReplacementToken>> now" gives "Tap "
  // and " now". With the token at the end, `after` is empty; with no token at all, the whole
  // sentence is in `before` and the picture follows it.
  const [before = '', after = ''] = s.clickTheListenLaterButtonOnAny(token).split(token)
  // Shared by both halves, so that they read as one sentence around the picture.
  const look = { textThemeId: textThemeIds.body('bodyText2'), colorId: colorIds.title }
  return (
    <MultiRunStyledText
      alignment="center"
      styleRunSpecs={[
        { ...look, text: before },
        {
          alignment: 'text-bottom',
          child: <TarnImage image="listenLaterAdd" style={{ width: 18, height: 18, color }} />,
        },
        { ...look, text: after },
      ]}
    />
  )
}
