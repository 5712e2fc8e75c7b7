import { colorOfRgba, over, rgbaOf, withOpacity } from '#src/design_system/themes/color_values.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { TargetedThemeDefinition, type ThemeDefinition } from '#src/design_system/themes/theme_definition.ts'
import type {
  QueueTrackDetailsThemeSpec,
  TextThemeSpec,
  ThemeSpecWidgetType,
  WidgetThemeSpecs,
} from '#src/design_system/themes/theme_specs.ts'
import { luminanceOf } from '#src/ui/backgrounds/selected_image_palette_colors.ts'
import type { Color } from '#toolkit/views/style.ts'
import { tabletQueueHighlightColorId } from './queue_view.tsx'

// — The colour of the panel —

/** How the page behind the panel is painted: two washes, from one corner to the other, over the colour of the cover. */
export interface PanelGround {
  paletteColor: Color | undefined
  firstWash: Color | undefined
  /** The denser one. The panel has its colour too, less densely. */
  wash: Color | undefined
  washOpacity: number
  /** For a page without colours. */
  fallback: Color
}

/** In steps of 255, of the channel that differs most. */
function largestChannelGap(a: Color, b: Color): number {
  const [one, other] = [rgbaOf(a), rgbaOf(b)]
  return Math.max(...(['red', 'green', 'blue'] as const).map(part => Math.abs(one[part] - other[part])))
}

/** So much of the cover's colour must be left for it to be seen. */
const visibleGap = 18

/** Goes with the cover, and stands out from the page. */
export function panelColorFor({ paletteColor, firstWash, wash, washOpacity, fallback }: PanelGround): Color {
  if (!paletteColor || !wash) return fallback
  const candidate = over(withOpacity(wash, washOpacity), paletteColor)
  if (largestChannelGap(candidate, colorOfRgba({ ...rgbaOf(wash), opacity: 1 })) >= visibleGap)
    return candidate
  const page = [firstWash ?? wash, wash].map(color => over(color, paletteColor))
  const gapFromPage = (color: Color) => Math.min(...page.map(drawn => largestChannelGap(color, drawn)))
  return gapFromPage(fallback) < gapFromPage(candidate) ? candidate : fallback
}

/** Of the row that plays: lighter than a dark panel, darker than a light one. */
export const currentRowHighlightFor = (background: Color): Color =>
  (luminanceOf(background) + 0.05) ** 2 > 0.15 ? '#00000014' : '#ffffff24'

// — Its rows —

const rowSizes = {
  rowHeight: 72,
  artworkWidth: 56,
  artworkHeight: 56,
  artworkEndPadding: 14,
  dragIconEndPadding: 4,
}

const textSizes: Readonly<Record<string, { fontSize: number; lineHeight: number }>> = {
  [styleIds.text.body2]: { fontSize: 16, lineHeight: 22 },
  [styleIds.text.body2Bold]: { fontSize: 16, lineHeight: 22 },
  [styleIds.text.body3]: { fontSize: 14, lineHeight: 20 },
}

/** Lower rows with larger texts, and the colour of the one that plays. */
export class TabletQueueTheme extends TargetedThemeDefinition {
  constructor(
    ancestor: ThemeDefinition | undefined,
    standardRow: QueueTrackDetailsThemeSpec | undefined,
    highlight: Color,
  ) {
    super(ancestor, new Map([[tabletQueueHighlightColorId, highlight]]))
    if (standardRow) this.addThemeSpecForWidgetType('queueTrackDetails', { ...standardRow, ...rowSizes })
  }

  override lookupThemeSpecForIdentifier<T extends ThemeSpecWidgetType>(
    type: T,
    id: string,
  ): WidgetThemeSpecs[T] | undefined {
    const spec = super.lookupThemeSpecForIdentifier(type, id)
    const size = type === 'text' ? textSizes[id] : undefined
    if (!spec || !size) return spec
    return { style: { ...(spec as TextThemeSpec).style, ...size } } as WidgetThemeSpecs[T]
  }
}
