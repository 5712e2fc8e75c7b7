/*
 * Draws a path as a row of names with an arrow between neighbours, wrapping where the width runs
 * out. PathIndicator takes finished components, and the variant for storage locations makes them
 * from plain strings, without icons or taps. The joined names are the key inside the switcher, so
 * another path is a new element that fades in, while a change of icon or tap handler updates the
 * present one.
 */
import type { ReactNode } from 'react'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, type BodyTextType } from '#src/design_system/controls/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { FolderLocation } from '#src/records/folder_records.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'

export interface PathIndicatorComponent {
  /**
   * Part of the key of the whole path, so a renamed folder fades over like a move to another one.
   */
  text: string
  leadingIcon?: ReactNode
  /** The last one usually has none: it is where one is. */
  onTap?: () => void
}

export interface PathIndicatorProps {
  /** From the outermost. */
  components: readonly PathIndicatorComponent[]
  bodyTextType?: BodyTextType
  colorId?: string
  /** Between its lines. */
  runSpacing?: number
  automationId?: string | undefined
}

/**
 * Shared by the path, its parts and their tappable insides. The const assertion keeps the literal
 * types that style properties ask for.
 */
const row = { flexDirection: 'row', alignItems: 'center' } as const

/** The names on the way to a place, in as many lines as they need. */
export function PathIndicator({
  components,
  bodyTextType = 'bodyText3',
  colorId = colorIds.title,
  runSpacing = 5,
  automationId,
}: PathIndicatorProps) {
  const arrow = useThemeColor(colorIds.faintIcon)
  // With three names it is 2: arrows follow places 0 and 1, and the name at 2 is highlighted. With
  // no names it is -1, and nothing is drawn.
  const last = components.length - 1
  return (
    <CrossFadeSwitcher rate="slow" alignment="centerStart">
      <View
        key={components.map(({ text }) => text).join('/')}
        testID={automationId}
        style={[row, { flexWrap: 'wrap', rowGap: runSpacing }]}
      >
        {components.map(({ text, leadingIcon, onTap }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: folders in each other may have one name
          <View key={index} style={[row, { maxWidth: '100%' }]}>
            <InteractionScaler onTap={onTap} style={[row, { gap: 6, flexShrink: 1 }]}>
              {leadingIcon}
              <BodyText
                bodyTextType={bodyTextType}
                highlightValue={index === last}
                colorId={colorId}
                wrapText={false}
                overflowType="fade"
                style={{ flexShrink: 1 }}
              >
                {text}
              </BodyText>
            </InteractionScaler>
            {index < last && <Icon code={0xf137} size={15} style={{ color: arrow, marginHorizontal: 2 }} />}
          </View>
        ))}
      </View>
    </CrossFadeSwitcher>
  )
}

/** Where one of the server's storage locations is. */
export const FolderLocationPathIndicator = ({
  location,
  automationId,
}: {
  /**
   * Its pathComponents are taken in the order they have, so they must start with the outermost.
   */
  location: FolderLocation
  automationId?: string | undefined
}) => (
  <PathIndicator
    components={location.pathComponents.map(text => ({ text }))}
    colorId={colorIds.tertiaryText}
    runSpacing={0}
    automationId={automationId}
  />
)
