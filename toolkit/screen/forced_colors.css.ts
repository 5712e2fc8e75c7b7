/**
 * Where the system forces its colours, as contrast themes do: texts and grounds follow it, but shadows, gradients and all
 * that is drawn by its background alone would be gone.
 */
export const forcedColorsCss = `
@media (forced-colors: active) {
  :root { --forced-ground: Canvas; --forced-text: CanvasText; }
  .e-text.e-text { forced-color-adjust: none; color: CanvasText; }
  .e-text:not(.e-text .e-text) { background: Canvas; }
  [aria-disabled=true] .e-text.e-text { color: GrayText; }
  [role=switch] > :last-child { background: Canvas; outline: 2px solid; outline-offset: -2px; }
  [role=switch] > :last-child > :last-child { background: CanvasText; }
  [role=switch][aria-checked=true] > :last-child { background: Highlight; }
  [role=switch][aria-checked=true] > :last-child > :last-child { background: HighlightText; }
  .e-slider > .track { background: Canvas; outline: 1px solid; }
  .e-slider > .filled, .e-slider > .thumb { background: CanvasText; }
  [role=switch][aria-disabled=true], .e-slider[data-disabled] { opacity: 0.5; }
  [role=checkbox]:not([aria-checked=true]) > .e-text[aria-hidden] { visibility: hidden; }
  [role=tab][aria-selected=true] .e-text { text-decoration: underline 2px; text-underline-offset: 2px; }
  [role=progressbar], [role=img]:empty { forced-color-adjust: none; color: CanvasText; }
  [aria-pressed=true]:not(:focus-visible), [aria-current=true]:not(:focus-visible) {
    outline: 2px solid Highlight; outline-offset: -2px;
  }
  .notice:not(:empty), .e-anchored, .e-dialog_place > *, .draggable-part, .e-sheet:not(:has(.e-draggable_sheet)) {
    outline: 1px solid; background: Canvas;
  }
}
/* Drawings keep the colours of the application's theme, which may be made for the other ground. */
@media (forced-colors: active) and (prefers-color-scheme: light) {
  :root[style*='color-scheme: dark'] .e-drawing > svg { filter: invert(1) hue-rotate(180deg); }
}
@media (forced-colors: active) and (prefers-color-scheme: dark) {
  :root[style*='color-scheme: light'] .e-drawing > svg { filter: invert(1) hue-rotate(180deg); }
}
`
