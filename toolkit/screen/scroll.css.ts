/** Scrollers and the pieces in them. */
export const scrollCss = `
.e-scroll {
  display: flex; flex-direction: column; flex: 1 1 auto; min-width: 0; min-height: 0; box-sizing: border-box;
  overflow: hidden auto; overflow-anchor: none; scrollbar-width: none; isolation: isolate; border: 0 solid;
}
/* Safari knows the width of its bars since 18.2. */
.e-scroll::-webkit-scrollbar { display: none; }
.e-scroll:where([data-sideways]) { flex: 0 0 auto; }
.e-scroll[data-sideways] { flex-direction: row; overflow: auto hidden; }
.e-scroll[data-still] { overflow: hidden; }
.e-scroll[data-keeps-place] { overflow-anchor: auto; }
.scroll-content {
  display: flex; flex-direction: column; align-items: stretch; flex: 1 0 auto; min-width: 0; box-sizing: border-box;
}
[data-sideways] > .scroll-content { flex-direction: row; }
.e-lazy { display: flex; flex-direction: column; flex-shrink: 0; min-width: 0; box-sizing: border-box; border: 0 solid; }
.lazy-lines {
  display: grid; grid-template-columns: repeat(var(--columns), minmax(0, 1fr)); grid-auto-rows: var(--line);
}
.lazy-lines[data-sideways] { display: flex; flex: 1 1 auto; min-height: 0; }
.e-lazy_row { display: flex; flex-direction: column; min-width: 0; box-sizing: border-box; }
/* By its width, since not every browser finds the length of a list by what its rows are based on. */
[data-sideways] > .e-lazy_row { flex: none; width: var(--line); flex-direction: row; }
:where([data-fixed] > .e-lazy_row) > * { flex-grow: 1; }
/* Nor is it wider than told, whatever long text is in it. */
:where([data-sideways][data-fixed]) > .e-lazy_row > * { flex-shrink: 1; }
.e-pinned, .pinned-content, .e-scroll_place, .e-measured {
  display: flex; flex-direction: column; flex-shrink: 0; min-width: 0; box-sizing: border-box; border: 0 solid;
}
[data-pinned] { position: sticky; z-index: 1; }
.pinned-mark { flex: none; height: 0; }
.e-pinned[data-collapsed] { pointer-events: none; }
[data-collapsed] > .pinned-content {
  position: absolute; inset: auto 0 0 0; height: var(--collapsed); overflow: hidden; pointer-events: auto;
}
:where(.e-pinned) { position: relative; }
.e-scroll_bar, .e-pull_to_refresh {
  display: flex; flex-direction: column; flex: 1 1 auto; min-width: 0; min-height: 0; position: relative;
  box-sizing: border-box; border: 0 solid;
}
.e-pull_to_refresh { overflow: hidden; }
.e-scroll_thumb {
  position: absolute; top: 0; inset-inline-end: 0; opacity: 0; transition: opacity 300ms; pointer-events: none;
}
:is([data-shown], [data-stays]):not([data-idle]) > .e-scroll_thumb { opacity: 1; pointer-events: auto; }
.pull-indicator {
  position: absolute; top: -40px; left: calc(50% - 20px); width: 40px; height: 40px; border-radius: 50%; z-index: 2;
  box-shadow: 0 1px 4px #0005; pointer-events: none; transition: translate 200ms ease-out;
}
.pull-indicator:not([data-held], [data-turns]) { opacity: 0; transition: translate 200ms ease-out, opacity 0s 200ms; }
.pull-indicator[data-held] { transition: none; }
.pull-indicator circle {
  fill: none; stroke: currentColor; stroke-width: var(--stroke); stroke-dasharray: calc(var(--part) * 75) 100;
  transform-origin: center; rotate: calc(var(--part) * 270deg - 90deg);
}
.pull-indicator[data-turns] svg { animation: pull-turn 900ms linear infinite; }
@keyframes pull-turn { to { rotate: 360deg; } }
[data-unsettled] { opacity: 0 !important; }
.e-fitted { position: relative; box-sizing: border-box; min-width: 0; min-height: 0; }
.fitted-content {
  position: absolute; top: 0; left: 0; width: max-content; display: flex; flex-direction: column;
  transform-origin: 0 0;
}
.e-two_columns {
  display: grid; grid-template-columns: auto minmax(0, 1fr); align-items: start; min-width: 0; box-sizing: border-box;
}
`
