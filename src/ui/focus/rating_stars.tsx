import { Text, View } from '#toolkit/views/basic.ts'
import { Svg } from '#toolkit/views/picture.tsx'

/** So many stars or more, in the colour of what is around them. */
export const RatingStars = ({ rating }: { rating: number }) => (
  <View
    accessibilityRole="image"
    accessibilityLabel={`${rating}${rating < 5 ? '+' : ''} / 5`}
    style={{ flexDirection: 'row', alignItems: 'center', width: 'fit-content' }}
  >
    {Array.from({ length: rating }, (_, star) => (
      <Svg
        // biome-ignore lint/suspicious/noArrayIndexKey: stars are all the same
        key={star}
        source="assets/images/image_icons/vector/focus_star.svg"
        style={{ width: 16, height: 16 }}
      />
    ))}
    {rating < 5 && <Text style={{ marginStart: 2, color: 'inherit' }}>+</Text>}
  </View>
)
