import { baseCss } from './base.css.ts'
import './elements/basic.ts'
import './elements/pressable.ts'
import { connect } from './screen.ts'
import { addStyleSheets } from './style_sheet.ts'
import { followWindow, tellWindow } from './window_facts.ts'

addStyleSheets(baseCss)
followWindow()
connect(tellWindow)
