/**
 * How elements look and lie before any style of their own: as views on a phone do. The browser tries every selector that
 * ends in `*` or in a list within `:where()` on each of thousands of elements, so both are rare here.
 */
export const baseCss = `
:root {
  --way: 1;
  --inset-top: env(safe-area-inset-top, 0px); --inset-right: env(safe-area-inset-right, 0px);
  --inset-bottom: env(safe-area-inset-bottom, 0px); --inset-left: env(safe-area-inset-left, 0px);
  --inset-keyboard: 0px;
}
html, body, #screen { margin: 0; height: 100%; overflow: hidden; }
body {
  font: 16px/normal Lato, 'Noto Sans', sans-serif; background: #fff; color: #000;
  -webkit-tap-highlight-color: transparent; -webkit-user-select: none; user-select: none; overscroll-behavior: none;
}
/* A scroller allows panning in it anew, all others hand this down. */
#screen, .e-scroll { touch-action: none; }
@media (prefers-color-scheme: dark) { body { background: #000; color: #fff; } }
.notice:not(:empty) {
  position: fixed; inset: auto 0 0 0; padding: 12px 16px; text-align: center;
  background: #1b1b1f; color: #fff; font-size: 14px; z-index: 1000;
}
.e-root, .e-view, .e-pressable {
  display: flex; flex-direction: column; align-items: stretch;
  box-sizing: border-box; min-width: 0; min-height: 0; flex-shrink: 0; border: 0 solid;
}
.e-cut_off { overflow: hidden; box-sizing: border-box; flex-shrink: 0; }
:where([data-positioned]), :where([data-positioned]) > * { position: relative; }
.e-root { height: 100%; }
.e-root > * { flex: 1 1 auto; }
.e-text { display: block; white-space: pre-wrap; overflow-wrap: break-word; box-sizing: border-box; min-width: 0; }
/*
 * Where there are no blanks between words, lines end between phrases, and letters of another script stand a little apart.
 * Elsewhere the browser would no longer divide a word where it may be.
 */
.e-text { line-break: strict; }
.e-text:lang(ja) { word-break: auto-phrase; }
/* Korean has blanks, and yet the browser would end a line after any letter. */
.e-text:lang(ko) { word-break: keep-all; }
.e-text:lang(ja, zh) { text-autospace: normal; }
.e-text .e-text { display: inline; white-space: inherit; }
.e-text > :not(.e-text) { display: inline-flex; }
.e-text[data-mirrors] { scale: var(--way) 1; }
/* A title in another script runs its own way, but stands where all others do. */
:where(.e-text) { unicode-bidi: plaintext; text-align: match-parent; text-align: -webkit-match-parent; }
.e-text[data-runs] { unicode-bidi: isolate; }
.e-text[dir]:dir(ltr) { --way: 1; }
.e-text[dir]:dir(rtl) { --way: -1; }
@property --tail { syntax: '<length>'; inherits: false; initial-value: 0px; }
/* Where lines are close, as in large headings, letters reach beyond theirs by a tail. */
.e-text[data-lines] { --tail: max(0px, 0.67em - 0.5lh); overflow: clip; overflow-clip-margin: var(--tail); }
/* Thai letters carry marks on top of each other. */
.e-text[data-lines]:lang(th) { --tail: max(0px, 0.95em - 0.5lh); }
.e-text[data-lines=one]:where(:not([data-cut=clip])) { white-space: pre; text-overflow: ellipsis; }
/*
 * A word that is wider than its line is cut, rather than go on in the next one. The dots of a text that runs against the
 * screen's way stand beside its box.
 */
.e-text[data-lines=many] {
  overflow-wrap: normal; text-overflow: ellipsis;
  display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: var(--lines);
  overflow-clip-margin: 1em; clip-path: inset(calc(-1 * var(--tail)) -1em);
}
/* A phrase is no word: it may go on in the next line. So may a Japanese or Chinese title among Korean words.
 * Each language by itself: Chromium knows no lists of them, and would leave out the rule. */
.e-text[data-lines=many]:lang(ja), .e-text[data-lines=many]:lang(ko) { overflow-wrap: break-word; }
/* The line that follows the last one finds no room below it. */
.e-text[data-lines=many][data-is-cut=lines]::before {
  content: ''; float: left; width: 100%; height: calc((var(--lines) + 1) * 1lh);
  shape-outside: inset(calc((var(--lines) + 0.3) * 1lh) 0 0);
}
/* Nor would a word that is wider than its line. */
.e-text[data-lines=many][data-is-cut=word] { clip-path: inset(calc(-1 * var(--tail)) -1em 0); }
.e-text[data-cut=clip] {
  overflow-wrap: break-word; text-overflow: clip; display: flow-root; max-height: calc(var(--lines) * 1lh);
}
/*
 * Safari knows no such margin. Nor can anything float beside lines that it counts: it would stand above them. So a text
 * that is cut keeps as much of its tails as lies above the letters of the next line.
 */
@supports not (overflow-clip-margin: 1px) {
  .e-text[data-lines] { overflow: clip visible; }
  .e-text[data-lines][data-cut=clip] { clip-path: inset(calc(-1 * var(--tail)) 0); }
  .e-text[data-lines=many][data-is-cut] { clip-path: inset(calc(-1 * var(--tail)) 0 -0.08em); }
  .e-text[data-is-cut]::before { display: none; }
  /* Among lines that it counts, a word that is too wide would have no dots. */
  .e-text[data-lines=many]:not([data-is-cut], [data-cut=fade]) {
    display: block; max-height: calc(var(--lines) * 1lh);
  }
}
/*
 * What doesn't fit could be scrolled, and only that fades: below it there is room for as much as a font may ask for. In
 * browsers that can't go by that, the text ends in dots.
 */
@supports (animation-timeline: scroll()) {
  .e-text[data-cut=fade] {
    --room: max(0px, 0.75em - 0.5lh);
    overflow-wrap: break-word; text-overflow: clip;
    display: block; overflow: hidden; max-height: calc(var(--lines) * 1lh + var(--room));
    padding-bottom: var(--room); margin-bottom: calc(-1 * var(--room));
    animation: fade-end linear; animation-timeline: scroll(self);
  }
  .e-text[data-cut=fade][data-lines=one] { animation-timeline: scroll(self inline); }
  /* No lines are counted here. */
  .e-text[data-cut=fade]::before { display: block; }
}
@keyframes fade-end {
  from, to {
    mask: linear-gradient(#000 0 0) top / 100% calc(100% - 1lh - var(--room)) no-repeat,
      linear-gradient(calc(90deg * var(--way)), #000 calc(100% - 24px), transparent)
        0 calc(100% - var(--room) + var(--tail)) / 100% calc(1lh + var(--tail)) no-repeat;
  }
}
.e-image { display: block; object-fit: cover; min-width: 0; box-sizing: border-box; flex-shrink: 0; }
.e-web_view { display: block; flex: 1 1 auto; min-width: 0; min-height: 0; border: 0; }
.e-pressable { cursor: pointer; outline-offset: 2px; }
:where(.e-pressable[data-slop]) { isolation: isolate; position: relative; }
.e-pressable[data-slop]::before { content: ''; position: absolute; inset: calc(-1 * var(--slop)); z-index: -1; }
.e-pressable:focus:not(:focus-visible) { outline: none; }
[data-touches=none], [data-touches=none] * { pointer-events: none !important; }
[data-touches=box-none] > * { pointer-events: auto; }
[data-touches=box-none] { pointer-events: none; }
[hidden] { display: none !important; }
`
