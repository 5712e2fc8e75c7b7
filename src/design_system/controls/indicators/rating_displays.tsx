/*
 * Shows ratings in two forms: a row of stars filled in halves, and a square badge with one letter.
 * Both take their text or icon looks from the theme and let the caller choose colours.
 */
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { Text, View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import type { Color } from '#toolkit/views/style.ts'
import { resized } from '../texts/styled_text.tsx'

const stars = [0, 1, 2, 3, 4]

/** `rating` goes from 0 to 1, in five stars and halves of them. */
export function RatingIndicator({ rating, color }: { rating: number; color?: Color }) {
  const { mutedInk } = useColorTheme()
  // Counts half stars, from 0 to 10. A rating of 0.74 gives 7: stars 0 to 2 are full, star 3 is
  // half because 2 * 3 + 1 is 7, star 4 is empty, and the label says "3.5 / 5".
  const halves = Math.round(Math.min(1, Math.max(0, rating)) * 10)
  return (
    <View
      accessibilityRole="image"
      accessibilityLabel={`${halves / 2} / 5`}
      style={{ width: 64, height: 13, flexDirection: 'row', alignItems: 'center', color: color ?? mutedInk }}
    >
      {stars.map(star => (
        <Icon
          key={star}
          name={2 * star + 2 <= halves ? 'star' : 2 * star + 1 === halves ? 'starHalf' : 'starEmpty'}
          size={13}
          turnsWithWriting
          style={{ width: 12 }}
        />
      ))}
    </View>
  )
}

export interface LetterRatingBadgeProps {
  /** Only its first letter is seen. */
  letter: string
  letterColor: Color
  backgroundColor: Color
  scale?: number
}

/** Such as the "E" of what is explicit. */
export function LetterRatingBadge({
  letter,
  letterColor,
  backgroundColor,
  scale = 1,
}: LetterRatingBadgeProps) {
  // The text is resized by the same scale, so 1.5 gives a badge of 24 with a letter that grows
  // along.
  const size = 16 * scale
  // Spreading the string splits it by code points, so a character made of two UTF-16 units isn't
  // cut in half; an empty string shows an empty badge.
  return (
    <View
      style={{ width: size, height: size, alignItems: 'center', justifyContent: 'center', backgroundColor }}
    >
      <Text style={[resized(useTextTheme().letterBadgeText, scale), { color: letterColor }]}>
        {[...letter][0] ?? ''}
      </Text>
    </View>
  )
}
