/** Scrollers and the pieces in them. */
export const scrollCss = `
.e-scroll {
  display: flex; flex-direction: column; flex: 1 1 auto; min-width: 0; min-height: 0; box-sizing: border-box;
  overflow: hidden auto; overflow-anchor: none; scrollbar-width: none; isolation: isolate; border: 0 solid;
}
.e-scroll[data-sideways] { flex: 0 0 auto; flex-direction: row; overflow: auto hidden; }
.e-scroll[data-still] { overflow: hidden; }
.scroll-content {
  display: flex; flex-direction: column; align-items: stretch; flex: 1 0 auto; min-width: 0; box-sizing: border-box;
}
[data-sideways] > .scroll-content { flex-direction: row; }
.e-lazy { display: flex; flex-direction: column; flex-shrink: 0; min-width: 0; box-sizing: border-box; border: 0 solid; }
.lazy-lines {
  display: grid; grid-template-columns: repeat(var(--columns), minmax(0, 1fr)); grid-auto-rows: var(--line);
}
.lazy-lines[data-sideways] { display: flex; flex: 1 0 auto; }
.e-lazy_row { display: flex; flex-direction: column; min-width: 0; box-sizing: border-box; }
[data-sideways] > .e-lazy_row { flex: 0 0 var(--line); flex-direction: row; }
:where([data-fixed] > .e-lazy_row > *) { flex-grow: 1; }
`
