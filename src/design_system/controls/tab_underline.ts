import type { Color, Style } from '#toolkit/views/style.ts'

/** The line under the selected tab, as the style of a view inside it: centred, and never wider than the tab. */
export const underlineTabIndicatorDecoration = (width: number, thickness: number, color: Color): Style => ({
  position: 'absolute',
  bottom: 0,
  start: 0,
  end: 0,
  marginHorizontal: 'auto',
  width,
  maxWidth: '100%',
  height: thickness,
  backgroundColor: color,
})
