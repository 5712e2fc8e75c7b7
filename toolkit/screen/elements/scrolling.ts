// Everything that scrolls, or that lies in a scroller and knows of it.
import '../bring_into_view.ts'
import './lazy.ts'
import './pinned.ts'
import './pull_to_refresh.ts'
import './scroll.ts'
import './scroll_bar.ts'
import './scroll_place.ts'
