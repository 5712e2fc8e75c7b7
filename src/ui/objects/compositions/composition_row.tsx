/*
 * Shows a composition by its id as a row in a list, as a tile in a carousel, or as a picture
 * alone. The id is enough to draw the frame, navigate and ask for the menu; the texts and the
 * picture come through CoreObjectWidget once the object is there. Row and tile share the picture,
 * the menu and the "composed by" line. Their text components follow the composition's state, so a
 * change of title or composers shows without the list being given anew.
 */
import type { ReactNode } from 'react'
import type { Core } from '#src/core/core.ts'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { DropShadowContainer, SurfaceContainer } from '#src/design_system/controls/surfaces.tsx'
import { MultiRunStyledText } from '#src/design_system/controls/texts/multi_run_styled_text.tsx'
import { BodyText, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { DateStringDisplayFormatter } from '#src/library/display/date_string_display_formatter.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import type { Composition } from '#src/library/objects/composition.ts'
import { useCore } from '#src/ui/core_scope.tsx'
import { HighlightedBrowserBodyText } from '#src/ui/lists/highlighted_texts.tsx'
import { CompositionMenu } from '#src/ui/menus/object_menus.ts'
import { Navigate } from '#src/ui/navigation/navigate.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Cover } from '../albums/album_image.tsx'
import { CarouselTile, type CarouselTileOptions } from '../carousel_tile.tsx'
import { CoreObjectWidget } from '../core_object_widget.tsx'
import { type DetailItemRowOptions, GenericDetailItemRow } from '../generic_detail_item_row.tsx'
import { GenericAlbumImage } from '../generic_images.tsx'
import { withObject } from '../with_object.ts'

/**
 * Rows and tiles hold no composition, so it is looked up when the menu is asked for, not at
 * render.
 */
const showCompositionMenu = (context: ViewContext, core: Core, compositionId: string): void =>
  withObject(core, 'composition', compositionId, composition => CompositionMenu.show(context, composition))

/** The picture of a work, such as that of its composer. */
export const CompositionImage = ({ compositionId, size }: { compositionId: string; size: number }) => (
  <DropShadowContainer radius={16} style={{ width: size, height: size }}>
    <CoreObjectWidget
      type="composition"
      objectId={compositionId}
      loadingBuilder={() => <GenericAlbumImage />}
      builder={({ state }) => <Cover uri={state.imageUri} size={size} />}
    />
  </DropShadowContainer>
)

/** What the second line of a row says. */
export type AdditionalCompositionDetailType = 'date' | 'dateAndComposer' | 'composer'

interface CompositionDetailsProps {
  /**
   * Picks the entry of lines in CompositionDetails that makes the second line.
   */
  additionalDetailType: AdditionalCompositionDetailType
  /** Above the title. */
  showCompositionLabel?: boolean | undefined
  /** Over two lines. */
  multilineTitle?: boolean | undefined
  /**
   * Colours the second line, not the title. For 'composer' it colours just the names, and the
   * label before them keeps the secondary colour.
   */
  detailsColorId?: string | undefined
  /**
   * Becomes the title's automation id, ahead of the one derived from the row's own.
   */
  titleKey?: string | undefined
}

export interface CompositionRowProps extends DetailItemRowOptions, CompositionDetailsProps {
  compositionId: string
  /**
   * Shown unless this is false; leaving it out means true.
   */
  showImage?: boolean | undefined
  /** Before its page opens. */
  onTap?: (() => void) | undefined
}

/** A work in a list. */
export function CompositionRow({
  compositionId,
  showImage = true,
  onTap,
  additionalDetailType,
  showCompositionLabel,
  multilineTitle,
  detailsColorId,
  titleKey,
  ...row
}: CompositionRowProps) {
  const core = useCore()
  const s = useS()
  // Read here but left in row, so GenericDetailItemRow receives both as the caller gave them. The
  // default of true applies only to the choice of wrapper below: a contentWrapper from the caller
  // wins, and otherwise only a transparentBackground of false brings in the neutral surface.
  const { automationId, transparentBackground = true } = row
  // Taken out of the props by name so that they go to the text component and don't reach the
  // generic row with the rest.
  const details = { additionalDetailType, showCompositionLabel, multilineTitle, detailsColorId, titleKey }
  const showMenu = (context: ViewContext) => showCompositionMenu(context, core, compositionId)
  return (
    <GenericDetailItemRow
      {...row}
      contentWrapper={row.contentWrapper ?? (transparentBackground ? undefined : onNeutralGround)}
      defaultBackgroundColorId={colorIds.transparent}
      typeText={s.composition}
      itemDescription={`Composition row (${compositionId})`}
      image={showImage && <CompositionImage compositionId={compositionId} size={64} />}
      onTap={context => {
        // Runs to its end before navigation starts; if it throws, the page doesn't open.
        onTap?.()
        Navigate.compositionPage(context, compositionId)
      }}
      onLongPress={showMenu}
      onContextMenuTap={showMenu}
    >
      <CoreObjectWidget
        type="composition"
        objectId={compositionId}
        fetchOnDemand
        builder={composition => (
          <CompositionDetails {...details} composition={composition} automationId={automationId} />
        )}
      />
    </GenericDetailItemRow>
  )
}

/**
 * Defined outside the component, so it is the same function at each render.
 */
const onNeutralGround = (content: ReactNode) => (
  <SurfaceContainer surfaceStyle="neutral">{content}</SurfaceContainer>
)

function CompositionDetails({
  composition,
  automationId,
  additionalDetailType,
  showCompositionLabel = false,
  multilineTitle = false,
  detailsColorId = colorIds.primaryText,
  titleKey,
}: CompositionDetailsProps & { composition: Composition; automationId: string | undefined }) {
  const s = useS()
  const { title, composers, compositionStartDate = '' } = useStateOf(composition)
  // Parts are named after the row's automation id; where that yields none, label and title fall
  // back to fixed ids.
  const part = (name: string) => derivedAutomationId(automationId, name)
  // Names all composers, unlike the tile, which has room for the first alone.
  const names = GeneralDisplayFormatters.grammaticallyDelimitedStringList(composers.map(({ name }) => name))
  const year = DateStringDisplayFormatter.fromPackedNumericDateString(compositionStartDate).toYearString()
  // An empty text is returned as it is, so no empty BodyText is laid out.
  const plainLine = (text: string) =>
    text && (
      <BodyText bodyTextType="bodyText3" colorId={detailsColorId} wrapText={false} overflowType="fade">
        {text}
      </BodyText>
    )
  // Functions rather than elements, so that only the chosen line is built. The keys must cover
  // AdditionalCompositionDetailType, as the lookup below calls the entry without a check.
  const lines = {
    date: () => plainLine(year),
    // Filtering before the join keeps the dot from standing alone: "1804" and "A and B" give "1804
    // · A and B", while "1804" without composers gives just "1804".
    dateAndComposer: () => plainLine([year, names].filter(Boolean).join(' · ')),
    // Without names the label is left out too, so "composed by" never stands alone.
    composer: () =>
      names && <ComposedBy names={names} labelColorId={colorIds.secondaryText} colorId={detailsColorId} />,
  }
  return (
    <View>
      {showCompositionLabel && (
        <BodyText
          bodyTextType="bodyText3"
          colorId={colorIds.secondaryText}
          automationId={part('label') ?? 'composition_row_label'}
        >
          {s.composition}
        </BodyText>
      )}
      <HighlightedBrowserBodyText
        bodyTextType="bodyText1"
        text={title}
        wrapText={multilineTitle}
        maxTextLines={multilineTitle ? 2 : undefined}
        overflowType={multilineTitle ? 'clip' : 'fade'}
        automationId={titleKey ?? part('title') ?? 'composition_row_title'}
      />
      <View testID={part('subtitle')}>{lines[additionalDetailType]()}</View>
    </View>
  )
}

interface ComposedByProps {
  names: string
  labelColorId: string
  colorId: string
}

/**
 * Label and names are two runs of one text that doesn't wrap, so they share a line while keeping
 * their own colours. The space after the label is part of its run, as nothing else parts the two.
 */
function ComposedBy({ names, labelColorId, colorId }: ComposedByProps) {
  const s = useS()
  const textThemeId = textThemeIds.body('bodyText3')
  return (
    <MultiRunStyledText
      wrapText={false}
      style={{ maxWidth: '100%' }}
      styleRunSpecs={[
        { text: `${s.composedBy} `, textThemeId, colorId: labelColorId },
        { text: names, textThemeId, colorId },
      ]}
    />
  )
}

/** A work in a carousel. */
export function CompositionTile({ compositionId, ...tile }: CarouselTileOptions & { compositionId: string }) {
  // Needed only for the menu, which looks the composition up by id; opening the page takes the id
  // itself.
  const core = useCore()
  const s = useS()
  return (
    <CarouselTile
      {...tile}
      typeText={s.composition}
      itemDescription={`Composition tile (${compositionId})`}
      image={<CompositionImage compositionId={compositionId} size={tile.size} />}
      caption={
        <CoreObjectWidget
          type="composition"
          objectId={compositionId}
          fetchOnDemand
          builder={composition => <TileCaption composition={composition} />}
        />
      }
      onTap={context => Navigate.compositionPage(context, compositionId)}
      onLongPress={context => showCompositionMenu(context, core, compositionId)}
    />
  )
}

/**
 * A component of its own because it follows the state with a hook, and the composition is first
 * available inside the builder.
 */
function TileCaption({ composition }: { composition: Composition }) {
  const { title, composers } = useStateOf(composition)
  // With several composers only the first is named; with none, composer is undefined and the title
  // stands alone.
  const [composer] = composers
  return (
    <View style={{ alignItems: 'center', maxWidth: '100%' }}>
      <BodyText
        bodyTextType="bodyText2"
        colorId={colorIds.primaryText}
        wrapText={false}
        overflowType="ellipsis"
        style={{ maxWidth: '100%' }}
      >
        {title}
      </BodyText>
      {composer && (
        <ComposedBy names={composer.name} labelColorId={colorIds.caption} colorId={colorIds.sectionTitle} />
      )}
    </View>
  )
}
