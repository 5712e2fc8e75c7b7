// Everything that scrolls, lies in a scroller or depends on the layout.
import './lazy.ts'
import './scroll.ts'
