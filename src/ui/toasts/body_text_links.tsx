/*
 * Draws body text that can be tapped, either one part of a sentence or the whole of it. For a
 * part, the caller wraps the link's words with `tokenizedLinkString`, puts the result into a
 * translated message and passes that as `text`; the styler then finds the tokens and styles what
 * they enclose. A link as a whole needs no tokens and reports its taps itself before it hands them
 * on.
 */
import { BodyText, type BodyTextType, textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import { TokenizedStringStyler } from '#src/design_system/controls/texts/tokenized_string_styler.tsx'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

/**
 * Stands on both sides of the link's words: `tokenizedLinkString('Rock')` gives
 * `<→-☆☆-←>Rock<→-☆☆-←>`. The same constant is the key in `styleLookup`, so a link is found only
 * if both use it.
 */
const linkToken = '<→-☆☆-←>'

export interface BodyTextWithContainedLinkProps {
  /** The link stands between two tokens. */
  text: string
  bodyTextType: BodyTextType
  onTap: () => void
}

/** A message of which one part is a link, wherever a translation puts that. */
export function BodyTextWithContainedLink({ text, bodyTextType, onTap }: BodyTextWithContainedLinkProps) {
  const textThemeId = textThemeIds.body(bodyTextType, true)
  // Used for what stands between the tokens; the words around it get `defaultTokenStyle`, with the
  // same text theme, so the line looks even.
  const link = { textThemeId, linkThemeId: styleIds.textLink.primary, onTap }
  return (
    <TokenizedStringStyler
      text={text}
      styleLookup={new Map([[linkToken, link]])}
      defaultTokenStyle={{ textThemeId, colorId: colorIds.title }}
      automationId="body_text_contained_link"
    />
  )
}
/** What to give to a message as the name that is to be a link. */
BodyTextWithContainedLink.tokenizedLinkString = (text: string): string => `${linkToken}${text}${linkToken}`

export interface PrimaryBodyTextLinkProps {
  text: string
  bodyTextType: BodyTextType
  highlightValue?: boolean
  onTap: () => void
  automationId?: string
  style?: StyleProp
}

/** A body text that is a link as a whole. */
export function PrimaryBodyTextLink({
  text,
  bodyTextType,
  highlightValue,
  onTap,
  automationId,
  style,
}: PrimaryBodyTextLinkProps) {
  const context = useViewContext()
  const color = useThemeColor(colorIds.link)
  const hovered = useThemeColor(colorIds.linkHovered)
  const pressed = useThemeColor(colorIds.linkPressed)
  // The colour is set here and the text inside inherits it, so that hovering and pressing recolour
  // the words. A colour on the text itself would hide those changes. The caller's `style` comes
  // last and can replace the width and the resting colour.
  return (
    <Pressable
      ref={context.ref}
      testID={automationId}
      accessibilityRole="link"
      onPress={reported(context, `CustomTextLink ("${text}")`, 'tapped', onTap)}
      style={[{ width: 'fit-content', color }, style]}
      hoveredStyle={{ color: hovered }}
      pressedStyle={{ color: pressed }}
    >
      <BodyText bodyTextType={bodyTextType} highlightValue={highlightValue} style={{ color: 'inherit' }}>
        {text}
      </BodyText>
    </Pressable>
  )
}
