/*
 * Lays out the two groups of cards through which the sound processing is set, and supplies the
 * gradient stops for the background behind them. Both sections take the core and an optional grid,
 * and hand their cards to a shared row layout, except that the second one simply stacks its cards
 * when it has no grid. A card reads its texts from the selected preset by way of the core, and a
 * tap builds a new drawer from that same core.
 */
import { memo, type ReactNode } from 'react'
import { unawaited } from '#common/failures.ts'
import type { Core } from '#src/core/core.ts'
import { SettingsCard } from '#src/design_system/controls/tiles/settings_card.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { GeneralDisplayFormatters } from '#src/library/display/general_display_formatters.ts'
import { withDefaults } from '#src/records/sound/dsp_settings.ts'
import { BackgroundAccentContentGenerator } from '#src/ui/backgrounds/background_accent.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useTabletLayoutsEnabled } from '#src/ui/layout/use_bit.ts'
import { WideScreenLayout } from '#src/ui/layout/wide_screen_layout.ts'
import type { BaseDspSettingsDrawer } from '#src/ui/sound/pieces/base_dsp_settings_drawer.tsx'
import { useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import { useOfPresets } from '../drawers/dsp_preset_change_builder.tsx'
import {
  DspDsdSettingsDrawer,
  DspSampleRateConversionSettingsDrawer,
  sampleRateConversionModeDescription,
} from '../functions/conversion_drawers.tsx'
import { DspHeadroomManagementSettingsDrawer } from '../functions/level_drawers.tsx'
import { DspFunctionCard, type DspFunctionKey } from './dsp_function_cards.tsx'

/**
 * The summaries need no more of a view context than `read`, which is enough for looking up texts
 * and formatting values.
 */
type Texts = Pick<ViewContext, 'read'>

/** How a wide screen places the cards of a section. */
export interface DspCardGrid {
  /** By the width that there is. */
  columnsFor: (width: number) => number
  /** Of each card. */
  minHeight: number
}

export interface DspFunctionsSectionProps {
  core: Core
  /** On phones the section lays itself out. Another object renders it anew. */
  tabletGrid?: DspCardGrid
}

interface CardRowsProps {
  children: readonly ReactNode[]
  /**
   * Must give a whole number of at least 1, because the width and the count of cards are both
   * divided by it.
   */
  columnsFor: (width: number) => number
  gap: number
  /**
   * Gets the width worked out for a card, so that the height can depend on it. It is a lower
   * bound: content that needs more makes the card higher, and its whole row with it.
   */
  minHeightFor: (cardWidth: number) => number
}

/** Cards of one width, which are as high as the highest in their row. */
const CardRows = ({ children, columnsFor, gap, minHeightFor }: CardRowsProps) => (
  <Measured>
    {({ width }) => {
      const columns = columnsFor(width)
      // The gaps between the columns come off first. With a width of 900, 3 columns and a gap of
      // 24, a card is (900 - 48) / 3 = 284 wide.
      const cardWidth = (width - (columns - 1) * gap) / columns
      // Rounding up keeps a last row that isn't full. Five cards in 2 columns make 3 rows, cut at
      // 0 to 2, 2 to 4 and 4 to 6, and the last holds one card. That card keeps the common width,
      // since the width is set and not shared out.
      const rows = Array.from({ length: Math.ceil(children.length / columns) }, (_, row) =>
        children.slice(row * columns, (row + 1) * columns),
      )
      return (
        <View style={{ gap }}>
          {rows.map((cards, row) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: cards have nothing but their place
            <View key={row} style={{ flexDirection: 'row', alignItems: 'stretch', gap }}>
              {cards.map((card, column) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: as above
                <View key={column} style={{ width: cardWidth, minHeight: minHeightFor(cardWidth) }}>
                  {card}
                </View>
              ))}
            </View>
          ))}
        </View>
      )
    }}
  </Measured>
)

/**
 * The height stays the same whatever the width of a card, unlike in the squares below.
 */
const inGrid = ({ columnsFor, minHeight }: DspCardGrid) => ({
  columnsFor,
  minHeightFor: () => minHeight,
  gap: 24,
})

/**
 * The least height is the card's own width: a card 200 wide is at least 200 high.
 */
const inSquares = {
  columnsFor: (width: number) => WideScreenLayout.columnCountFor(2, width, 240, 16),
  minHeightFor: (cardWidth: number) => cardWidth,
  gap: 16,
}

/**
 * The order here is the order on the screen, row by row. A function added to the table of cards
 * doesn't appear until its key is listed here too.
 */
const primaryFunctions: readonly DspFunctionKey[] = [
  'equalizer',
  'headphone_eq',
  'crossfeed',
  'volume_leveling',
  'balance',
]

/** What is heard most, each with its switch. */
export const DspPrimaryFunctionsSettingsSection = memo(({ core, tabletGrid }: DspFunctionsSectionProps) => {
  useTabletLayoutsEnabled()
  return (
    <CardRows {...(tabletGrid ? inGrid(tabletGrid) : inSquares)}>
      {primaryFunctions.map(key => (
        <DspFunctionCard key={key} core={core} functionKey={key} />
      ))}
    </CardRows>
  )
})

interface FunctionRow {
  /** In the log. */
  name: string
  title: (s: S, isWideScreen: boolean) => string
  /** How it is set. */
  summary?: (settings: ReturnType<typeof withDefaults>, context: Texts, isWideScreen: boolean) => string
  /**
   * Makes a drawer for each opening, so no drawer is built while the card is only shown.
   */
  drawer: (core: Core) => BaseDspSettingsDrawer
}

/**
 * The keys end up in the automation ids of the cards, and their order is the order on the screen.
 * Checking with `satisfies` holds each entry to the shape of a row.
 */
const functionRows = {
  sample_rate_conversion: {
    name: 'Sample rate conversion',
    title: (s, isWideScreen) => (isWideScreen ? s.sampleRateConversionTabletTitle : s.sampleRateConversion),
    // Only this one mode has a shorter way out on wide screens; each other mode has the same
    // description on both layouts.
    summary: ({ sampleRateConversion: { mode } }, context, isWideScreen) =>
      isWideScreen && mode === 'forCompatibilityOnly'
        ? S.of(context).forCompatibilityOnlyTabletLabel
        : sampleRateConversionModeDescription(context, mode),
    drawer: core => new DspSampleRateConversionSettingsDrawer(core),
  },
  dsd: { name: 'DSD', title: s => s.dsd, drawer: core => new DspDsdSettingsDrawer(core) },
  headroom: {
    name: 'Headroom management',
    title: s => s.headroomManagement,
    // A manual gain is shown as its value. Any other mode serves as the key of its text, so a new
    // mode needs a text of the same name.
    summary: ({ headroomManagement: { mode, manualGainDb } }, context) =>
      mode === 'manual' ? GeneralDisplayFormatters.gainString(context, manualGainDb) : S.of(context)[mode],
    drawer: core => new DspHeadroomManagementSettingsDrawer(core),
  },
} satisfies Record<string, FunctionRow>

/** What is set once, and can't be switched off. */
export const DspSecondaryFunctionsSettingsSection = memo(({ core, tabletGrid }: DspFunctionsSectionProps) => {
  // Cards fill the height only in a grid, where a row stretches them to its highest card. In the
  // plain stack each one keeps its own height.
  const rows = Object.entries<FunctionRow>(functionRows).map(([key, row]) => (
    <FunctionRowCard key={key} core={core} id={key} row={row} fillsHeight={tabletGrid !== undefined} />
  ))
  if (tabletGrid) return <CardRows {...inGrid(tabletGrid)}>{rows}</CardRows>
  return <View style={{ gap: 16, paddingBottom: 16 }}>{rows}</View>
})

interface FunctionRowCardProps {
  core: Core
  id: string
  row: FunctionRow
  fillsHeight: boolean
}

/**
 * A component of its own, so that each card follows the presets by itself and a new subtitle
 * needn't render its neighbours.
 */
function FunctionRowCard({ core, id, row, fillsHeight }: FunctionRowCardProps) {
  const context = useViewContext()
  const s = useS()
  const { isWideScreen } = useAppUiConfiguration()
  const { name, title, summary, drawer } = row
  // The defaults fill in what the preset leaves unset before the summary reads it. Without a
  // presets manager, or for a row without a summary such as `dsd`, the subtitle is undefined.
  const subtitle = useOfPresets(core, ({ selectedPreset }) =>
    summary?.(withDefaults(selectedPreset.dspSettings), context, isWideScreen),
  )
  return (
    <UiLogPoint itemDescription={`DSP Function - ${name}`}>
      <SettingsCard
        type="basic"
        fillsHeight={fillsHeight}
        title={title(s, isWideScreen)}
        subtitle={subtitle}
        activationState="activated"
        onTap={() => unawaited(drawer(core).show(context), name)}
        automationId={`dsp_function_row_${id}`}
      />
    </UiLogPoint>
  )
}

/** Light from above, behind the page with these sections. */
export class DspDashboardBackgroundAccentContentGenerator extends BackgroundAccentContentGenerator {
  /**
   * A field of a subclass is set after the constructor of its base has returned, so code in that
   * constructor can't read these stops.
   */
  protected override readonly defaultGradientStops = [
    { colorId: colorIds.dspAccentStart, position: 0 },
    { colorId: colorIds.dspAccentMiddle, position: 0.5 },
    { colorId: colorIds.accentEnd, position: 1 },
  ]
}
