import { baseCss } from './base.css.ts'
import './elements/basic.ts'
import { followControls } from './elements/pressable.ts'
import { followFocus } from './focus.ts'
import { followPointers } from './gestures_input.ts'
import { connect } from './screen.ts'
import { addStyleSheets } from './style_sheet.ts'
import { followWindow, tellWindow } from './window_facts.ts'

addStyleSheets(baseCss)
followWindow()
followPointers()
followFocus()
followControls()
connect(tellWindow)
