/*
 * Starts the page: it puts the styles in place, waits for the fonts, sets up the listeners and
 * connects last. The imports without names are there for what their modules do on loading. A
 * `ScreenNode` can be made only of a type that `defineElement` has been given by then; its
 * constructor throws for others.
 */
import { followBack } from './back.ts'
import { baseCss } from './base.css.ts'
import { controlsCss } from './controls.css.ts'
import './elements/anchored.ts'
import './elements/asset_pictures.ts'
import './elements/basic.ts'
import './elements/cut_off.ts'
import './elements/drawing.ts'
import './elements/field.ts'
import './elements/image.ts'
import './elements/line_separator.ts'
import './elements/marquee.ts'
import './elements/movable.ts'
import './elements/navigator.ts'
import { followControls } from './elements/pressable.ts'
import './elements/reorder.ts'
import './elements/resizing.ts'
import './elements/response_curve.ts'
import './elements/scrolling.ts'
import './elements/sheet.ts'
import './elements/slider.ts'
import './elements/swapper.ts'
import './elements/swipe_row.ts'
import './elements/system_chrome.ts'
import './elements/touch_area.ts'
import './elements/trail.ts'
import './elements/web_view.ts'
import './frame_timings.ts'
import { followFocus } from './focus.ts'
import { fontsCss } from './fonts.css.ts'
import { forcedColorsCss } from './forced_colors.css.ts'
import { followPointers } from './gestures_input.ts'
import { followNotice } from './notice.ts'
import { overlaysCss } from './overlays.css.ts'
import { letGoDark } from './page_actions.ts'
import './places.ts'
import { paintingCss } from './painting.css.ts'
import { connect } from './screen.ts'
import { followScrollKeys } from './scroller.ts'
import './screenshot.ts'
import { scrollCss } from './scroll.css.ts'
import { endSound, followTouchesForSound, offerSound } from './sound.ts'
import { addStyleSheets } from './style_sheet.ts'
import { followWindow, tellWindow } from './window_facts.ts'

async function start(): Promise<void> {
  // Comes before the fonts are asked for, since `document.fonts` lists faces from style sheets
  // only once those are in the document.
  addStyleSheets(fontsCss + overlaysCss + baseCss + paintingCss + scrollCss + controlsCss + forcedColorsCss)
  // With all fonts there, no text changes its size once it is seen.
  await Promise.allSettled([...document.fonts].map(font => font.load()))
  // Reached once each font has loaded or failed: `allSettled` doesn't reject, so a missing font
  // can't keep the page from starting.
  followNotice()
  followWindow()
  // Listens on the window while events are still on their way down, so ahead of listeners on the
  // elements.
  followPointers()
  followFocus()
  followControls()
  followScrollKeys()
  followBack()
  followTouchesForSound()
  // Last, so that the listeners above are there before anything comes of the connection.
  connect(
    () => {
      tellWindow()
      offerSound()
    },
    () => {
      endSound()
      letGoDark()
    },
  )
}

void start()
