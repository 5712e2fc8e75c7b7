import { followBack } from './back.ts'
import { baseCss } from './base.css.ts'
import { controlsCss } from './controls.css.ts'
import './elements/anchored.ts'
import './elements/basic.ts'
import './elements/field.ts'
import './elements/movable.ts'
import './elements/navigator.ts'
import { followControls } from './elements/pressable.ts'
import './elements/reorder.ts'
import './elements/scrolling.ts'
import './elements/sheet.ts'
import './elements/slider.ts'
import './elements/swipe_row.ts'
import './elements/touch_area.ts'
import { followFocus } from './focus.ts'
import { followPointers } from './gestures_input.ts'
import { overlaysCss } from './overlays.css.ts'
import { connect } from './screen.ts'
import { scrollCss } from './scroll.css.ts'
import { addStyleSheets } from './style_sheet.ts'
import { followWindow, tellWindow } from './window_facts.ts'

addStyleSheets(overlaysCss + baseCss + scrollCss + controlsCss)
followWindow()
followPointers()
followFocus()
followControls()
followBack()
connect(tellWindow)
