/*
 * Draws a picture from a number alone, without image files, so the same index gives the same cover
 * on every page.
 */
import { View } from '#toolkit/views/basic.ts'

const shades = ['#31587a', '#c2703d', '#2f6b58', '#8a3fa3', '#b8a03c', '#434a75', '#a53f4b', '#5b8f9c']

/** Stands in for the picture of an album or a person. */
export function Cover({ index }: { index: number }) {
  // Both colours wrap round the list: index 1 takes entries 1 and 5.
  const [from, to] = [shades[index % shades.length], shades[(index * 3 + 2) % shades.length]]
  // Keeps the disc's centre between 20% and 79%; index 1 gives 57% 73%.
  const at = `${20 + ((index * 37) % 60)}% ${20 + ((index * 53) % 60)}%`
  return (
    <View
      style={{
        flexGrow: 1,
        alignSelf: 'stretch',
        backgroundColor: to,
        backgroundImage: `radial-gradient(circle at ${at}, ${from} 0 28%, #ffffff40 28% 30%, transparent 30%), linear-gradient(${(index * 40) % 180}deg, #00000055, transparent)`,
      }}
    />
  )
}
