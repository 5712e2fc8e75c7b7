/*
 * Checks how one colour is picked from a palette and how far it is paled for dark texts, with
 * plain colour values and no views.
 */
import { expect, test } from 'vitest'
import { preferredColorOf, readableGround } from './selected_image_palette_colors.ts'

// In the first case blue wins by its earlier place in `colors`. In the second both luminances
// exceed 0.9, so brightness decides although `light` comes first.
test('the more frequent of the strong colours stands for a picture, of very light ones the brighter', () => {
  const [light, lighter, red, blue] = ['#f6f6f6', '#ffffff', '#c81e28', '#14145c']
  const preferred = (vibrant?: string, darkVibrant?: string, colors: string[] = []) =>
    preferredColorOf({ vibrant, darkVibrant, colors })
  expect([
    preferred(red, blue, ['#808080', blue, red]),
    preferred(lighter, light, [light, lighter]),
    preferred(lighter, red, [red, lighter]),
    preferred(undefined, blue, [red]),
    preferred(undefined, undefined, [red, blue]),
    preferred(),
  ]).toEqual([blue, lighter, red, blue, red, undefined])
})

test('a picture’s colour becomes paler only where dark texts could not be read on it, and by no more than that', () => {
  const groundOf = (color: string) => readableGround(color, '#2c2c2e', '#ffffff59')
  expect(['#e0b040', '#2e7d6b', '#14145c'].map(groundOf)).toEqual(['#e0b040', '#2e7d6b', '#545488'])
})
