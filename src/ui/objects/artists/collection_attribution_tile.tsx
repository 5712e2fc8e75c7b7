/*
 * Lays out the head of a page from a picture, texts and play controls. The exported tile picks one
 * of two layouts by its style and passes everything on. Each layout keeps what concerns the
 * picture and the spacing, and spreads the rest into the texts and the controls, which is why the
 * automation prefix, taken out on the way, is handed to the controls separately. The controls
 * follow the composition or artist of the page, so that the library toggle comes and goes with its
 * state.
 */
import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { SerifHeadingTextPlaceholder } from '#src/design_system/controls/texts/text_placeholders.tsx'
import { InitialPlaceholderReveal } from '#src/design_system/controls/tiles/placeholders.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { textShadowId } from '#src/design_system/themes/tarn_themes.ts'
import { WhiteForegroundTheme } from '#src/design_system/themes/theme.tsx'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Artist } from '#src/library/objects/artist.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import { PlayableGenre } from '#src/library/objects/playable_genre.ts'
import type { GenreFull } from '#src/records/genre_records.ts'
import {
  SectionPlayStateControls,
  type SectionPlayStateControlsProps,
} from '#src/ui/controls/section_play_state_controls.tsx'
import { useCore } from '#src/ui/core_scope.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { libraryManagementToggle } from '#src/ui/menus/library_management_toggle.tsx'
import { PlayMenu } from '#src/ui/menus/object_menus.ts'
import { useListenable } from '#toolkit/tree/follow.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { fill, type Style } from '#toolkit/views/style.ts'

/** Texts and buttons over or under a picture, or in a column under a round one. */
export type CollectionAttributionStyle = 'standard' | 'circleCroppedImage'

interface AttributionTexts {
  /** None while it is being loaded. */
  title?: string | undefined
  /**
   * Left out only when undefined, as is the subtitle; an empty string still gets a text of its
   * own. Neither is shown while the title is missing.
   */
  overline?: string | undefined
  subtitle?: string | undefined
  /** Over as many lines as there may be, instead of one in which it fits. */
  wrapTitle?: boolean
  /** Parts it where that looks best. */
  splitTitle?: boolean
  /**
   * How far the title may shrink to fit.
   */
  titleMinimumFontSize?: number
  titleMaxLines?: number
  subtitleMaxLines?: number
  /** Of what stands for the title until it is there. */
  singleLinePlaceholder?: boolean
}

interface AttributionControls
  extends Pick<SectionPlayStateControlsProps, 'isEnabled' | 'accessories' | 'playIcon' | 'showPlayButton'> {
  playLabel: string
  /** What can't be pressed yet looks as if it could, where it stands over a picture. */
  showDisabledControlsAsEnabled?: boolean
  /**
   * Not enough by itself: the object must also be in the library, unless alwaysOfferLibraryToggle
   * is set. A banned object gets the toggle even without this.
   */
  showLibraryToggle?: boolean
  /** Also where the object isn't in the library. */
  alwaysOfferLibraryToggle?: boolean
  controlsItemGap?: number
  /** What the page is about. */
  artist?: Artist | undefined
  /**
   * Comes before the artist as the object of the library toggle, while playing goes by the artist
   * or the genre.
   */
  composition?: Composition | undefined
  genre?: GenreFull | undefined
}

export interface CollectionAttributionTileProps extends AttributionTexts, AttributionControls {
  attributionStyle?: CollectionAttributionStyle
  image?: ReactNode
  /** Over the whole width; otherwise the picture has a ratio. */
  imageHeight?: number
  /**
   * Counts only in the standard layout, and there only if neither imageHeight nor a low screen
   * settles the height.
   */
  imageAspectRatio?: number
  circleImageSize?: number
  /** Under the round picture. */
  imageFooter?: ReactNode
  /**
   * In the round layout a missing endPadding takes this value. The standard layout treats the two
   * separately.
   */
  startPadding?: number
  endPadding?: number
  /** Where the texts stand over the picture. */
  alignment?: Style['justifyContent']
  /** In place of the title and what goes with it. */
  detailText?: ReactNode
  /**
   * Only for the standard layout; the round one keeps a fixed gap of 12.
   */
  detailTextGap?: number
  /** The parts are called after it: "artist_header_title". */
  automationPrefix?: string
}

/** The head of the page of an artist, a genre or a composition: what it is, and how to play it. */
export function CollectionAttributionTile(props: CollectionAttributionTileProps) {
  const { automationPrefix, attributionStyle = 'standard' } = props
  // Both candidates are components defined once in the module, so drawing again keeps what is
  // mounted. A change of style swaps the component and mounts its parts anew.
  const Layout = attributionStyle === 'standard' ? StandardLayout : CircleCroppedLayout
  return (
    <View testID={automationPrefix}>
      <Layout {...props} />
    </View>
  )
}

function StandardLayout({
  image,
  imageHeight,
  imageAspectRatio = 7 / 6,
  startPadding,
  endPadding,
  alignment = 'flex-end',
  detailText,
  detailTextGap = 12,
  automationPrefix,
  ...props
}: CollectionAttributionTileProps) {
  const { isLowScreen } = useAppUiConfiguration()
  const part = (name: string) => derivedAutomationId(automationPrefix, name)
  // Built once for both cases: returned as it is without a picture, or laid over one in white. The
  // controls are told which it is, so that they can use light buttons.
  const foreground = (
    <View
      style={{
        alignItems: 'flex-start',
        paddingStart: startPadding,
        paddingEnd: endPadding,
        paddingBottom: 24,
      }}
    >
      <View testID={part('title')} style={{ alignSelf: 'stretch', paddingBottom: detailTextGap }}>
        {detailText ?? <DetailText {...props} attributionStyle="standard" />}
      </View>
      <PlayStateControls {...props} automationPrefix={automationPrefix} isOverPicture={Boolean(image)} />
    </View>
  )
  // Without a picture the texts keep the colours of the surrounding theme, since the white
  // foreground is put around them only further down.
  if (!image) return foreground
  // Held sideways, a phone has no room for a picture of this ratio.
  const height = imageHeight ?? (isLowScreen ? 216 : undefined)
  // Either a height or a ratio is set, never both, so they can't contradict each other. With the
  // usual 7 / 6 a width of 350 gives a height of 300; on a low screen it is 216 whatever the
  // width. An imageHeight of 0 counts as none and leads to the ratio.
  const box = height ? { height } : { aspectRatio: imageAspectRatio }
  return (
    <View>
      <View testID={part('image')} style={[{ overflow: 'hidden' }, box]}>
        {image}
      </View>
      <View style={[fill, { justifyContent: alignment }]}>
        <WhiteForegroundTheme>{foreground}</WhiteForegroundTheme>
      </View>
    </View>
  )
}

/**
 * The defaults are worked out from left to right, so startPadding has to stand before endPadding,
 * which falls back on it: 20 at the start alone gives 20 on both sides. A footer moves closer to
 * the picture, 8 instead of 16, and brings its own 16 below.
 */
function CircleCroppedLayout({
  image,
  circleImageSize: size = 150,
  imageFooter,
  detailText,
  startPadding = 0,
  endPadding = startPadding,
  automationPrefix,
  ...props
}: CollectionAttributionTileProps) {
  const part = (name: string) => derivedAutomationId(automationPrefix, name)
  return (
    <View style={{ alignItems: 'center', paddingStart: startPadding, paddingEnd: endPadding }}>
      <View
        testID={part('image')}
        style={{
          width: size,
          height: size,
          borderRadius: size / 2,
          overflow: 'hidden',
          marginBottom: imageFooter ? 8 : 16,
        }}
      >
        {image}
      </View>
      {imageFooter && <View style={{ paddingBottom: 16 }}>{imageFooter}</View>}
      <View testID={part('title')} style={{ alignSelf: 'stretch', paddingBottom: 12 }}>
        {detailText ?? <DetailText {...props} attributionStyle="circleCroppedImage" />}
      </View>
      <PlayStateControls {...props} automationPrefix={automationPrefix} isOverPicture={false} />
    </View>
  )
}

/**
 * Shared by both layouts; the style decides on alignment, shadow and splitting.
 */
function DetailText({
  title,
  overline,
  subtitle,
  wrapTitle = false,
  splitTitle = false,
  titleMinimumFontSize,
  titleMaxLines,
  subtitleMaxLines,
  singleLinePlaceholder = false,
  attributionStyle,
}: AttributionTexts & { attributionStyle: CollectionAttributionStyle }) {
  const isStandard = attributionStyle === 'standard'
  // Only undefined means loading; an empty title counts as loaded. The placeholder takes the place
  // of overline and subtitle too, with a second, shorter bar unless a single line is asked for.
  if (title === undefined) {
    return (
      <InitialPlaceholderReveal style={{ gap: 8 }}>
        <SerifHeadingTextPlaceholder headingType="heading2" length={200} colorId={colorIds.initialsFill} />
        {!singleLinePlaceholder && (
          <SerifHeadingTextPlaceholder headingType="heading2" length={150} colorId={colorIds.initialsFill} />
        )}
      </InitialPlaceholderReveal>
    )
  }
  // Centred titles are never split. A split title has to be allowed to wrap, or its parts couldn't
  // stand on separate lines, so this also switches wrapText on below.
  const isSplit = splitTitle && isStandard
  const alignment = isStandard ? undefined : 'center'
  return (
    <>
      {overline !== undefined && (
        <BodyText
          bodyTextType="bodyText1"
          colorId={colorIds.sectionTitle}
          alignment={alignment}
          maxTextLines={2}
          overflowType="ellipsis"
          style={{ paddingBottom: 2 }}
        >
          {overline}
        </BodyText>
      )}
      <SerifHeadingText
        headingType="heading2"
        colorId={colorIds.sectionTitle}
        alignment={alignment}
        maxTextLines={titleMaxLines}
        wrapText={wrapTitle || isSplit}
        overflowType="ellipsis"
        shrinkToFit
        wordsMustFit
        minimumFontSize={titleMinimumFontSize}
        shadowIds={isStandard ? [textShadowId] : undefined}
      >
        {isSplit ? GeneralDisplayFormatters.splitTitleString(title) : title}
      </SerifHeadingText>
      {subtitle !== undefined && (
        <BodyText
          bodyTextType="bodyText1"
          highlightValue
          colorId={colorIds.sectionTitle}
          alignment={alignment}
          maxTextLines={subtitleMaxLines}
          overflowType="ellipsis"
          // Native names may be written the other way.
          style={{ alignSelf: isStandard ? 'flex-start' : 'center', maxWidth: '100%' }}
        >
          {subtitle}
        </BodyText>
      )}
    </>
  )
}

function PlayStateControls({
  artist,
  composition,
  genre,
  showLibraryToggle = false,
  alwaysOfferLibraryToggle = false,
  showDisabledControlsAsEnabled,
  controlsItemGap,
  automationPrefix,
  isOverPicture,
  isEnabled,
  accessories,
  playIcon,
  playLabel,
  showPlayButton,
}: AttributionControls & { automationPrefix: string | undefined; isOverPicture: boolean }) {
  const context = useViewContext()
  const core = useCore()
  // The object that is followed and the one the toggle acts on must be the same, so both use this.
  // On the page of a genre it is undefined.
  const object = composition ?? artist
  // Called even without an object, as hooks must run on every render. Without it a ban or a change
  // in the library would leave the toggle as it was drawn before.
  useListenable(object)
  // A ban is enough by itself, so that it can be lifted here. Otherwise, with showLibraryToggle
  // set, an artist outside the library gets no toggle until it is added or
  // alwaysOfferLibraryToggle is set.
  const isOffered =
    object?.isBanned || (showLibraryToggle && (alwaysOfferLibraryToggle || object?.isInLibrary))
  // The artist goes before the genre, and with neither a press does nothing. The playable genre is
  // made only when it is pressed.
  const play = () => {
    if (artist) artist.playArtist()
    else if (genre) new PlayableGenre(core, genre).startRadio()
  }
  // The props of the toggle come first, so that those named after them win if both set the same
  // one. Without an object, or when nothing is offered, the spread adds nothing. A long press
  // opens the play menu only for an artist.
  return (
    <SectionPlayStateControls
      {...(object && isOffered && libraryManagementToggle(context, core, object))}
      isEnabled={isEnabled}
      accessories={accessories}
      playIcon={playIcon}
      playLabel={playLabel}
      showPlayButton={showPlayButton}
      playAutomationId={derivedAutomationId(automationPrefix, 'play')}
      onPlay={play}
      onPlayLongPress={() => artist && PlayMenu.show(context, artist, [])}
      toggleLogName="FavoriteButton"
      toggleAutomationId={derivedAutomationId(automationPrefix, 'favorite')}
      useLightButtons={isOverPicture}
      togglesLookEnabledWhenDisabled={showDisabledControlsAsEnabled}
      itemSpacing={controlsItemGap}
    />
  )
}
