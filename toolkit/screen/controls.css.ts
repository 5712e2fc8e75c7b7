/** How fields, sliders and the like lie before any style of their own. */
export const controlsCss = `
.e-text[tabindex] { cursor: pointer; }
.e-touch_area, .e-swipe_row, .e-swipe_row > *, .e-reorder_area, .e-reorder_item > .moves, .e-reorder_lifted > .moves,
.e-reorder_handle {
  display: flex; flex-direction: column; align-items: stretch; position: relative;
  box-sizing: border-box; min-width: 0; min-height: 0; flex-shrink: 0; border: 0 solid;
}
.e-touch_target {
  display: flex; align-items: center; justify-content: center; box-sizing: border-box; min-width: 44px; min-height: 44px;
}
.e-movable { position: absolute; top: 0; left: 0; }

.e-field {
  display: block; box-sizing: border-box; min-width: 0; flex-shrink: 0; margin: 0; padding: 0; border: 0 solid;
  border-radius: 0; outline: none; background: none; color: inherit; font: inherit; letter-spacing: inherit;
  text-align: inherit; -webkit-user-select: text; user-select: text; scroll-margin: 24px;
}
textarea.e-field { box-sizing: content-box; resize: none; field-sizing: content; max-height: 5lh; }
.e-field::placeholder { color: inherit; opacity: 0.5; }
.e-field:placeholder-shown { text-overflow: ellipsis; }
/* While it has the focus, the browser cuts without dots. */
.e-field:placeholder-shown:focus {
  mask: linear-gradient(calc(90deg * var(--way)), #000 calc(100% - 24px), transparent);
}

.e-slider { position: relative; box-sizing: border-box; min-width: 0; height: 24px; flex-shrink: 0; cursor: pointer; }
.e-slider > * { position: absolute; top: 50%; inset-inline-start: 0; translate: 0 -50%; box-sizing: border-box; }
.e-slider > .filled { width: calc(100% * var(--fraction)); }
.e-slider > .thumb {
  inset-inline-start: calc(100% * var(--fraction)); translate: calc(-100% * var(--way) * var(--fraction)) -50%;
  transition: box-shadow 150ms;
}
.track, .filled { height: 4px; border-radius: 2px; background: currentColor; }
.track { width: 100%; opacity: 0.3; }
.thumb { width: 16px; height: 16px; border-radius: 50%; background: currentColor; }
.e-slider[data-disabled] { cursor: default; }
.e-slider[data-disabled] > .thumb { display: none; }
.e-slider > input { width: 100%; height: 100%; margin: 0; opacity: 0; pointer-events: none; }
.e-slider:has(:focus-visible) > .thumb { outline: 2px solid; outline-offset: 2px; }

.e-swipe_row { overflow: clip; }
.e-swipe_row > :not(:last-child) { position: absolute; inset: 0; visibility: hidden; }
.e-swipe_row[data-side=end] > :first-child, .e-swipe_row[data-side=start] > :nth-child(2) { visibility: visible; }

.e-reorder_item, .e-reorder_handle { flex-shrink: 0; }
.e-reorder_handle { cursor: grab; }
.e-reorder_lifted { position: absolute; z-index: 1; pointer-events: none; }
`
