/** How drawings, pictures and what moves by itself lie. */
export const paintingCss = `
:root { interpolate-size: allow-keywords; }
.e-swapped, .e-resizing, .e-trail, .e-clip, .e-tiles, .trail-copies > * {
  display: flex; flex-direction: column; align-items: stretch;
  box-sizing: border-box; min-width: 0; min-height: 0; flex-shrink: 0; border: 0 solid;
}
.e-swapper { display: grid; box-sizing: border-box; min-width: 0; min-height: 0; flex-shrink: 0; position: relative; }
.e-swapper > * { grid-area: 1 / 1; max-width: 100%; }

.e-marquee {
  overflow: clip; min-width: 0; padding-inline: var(--fade-start) var(--fade-end); box-sizing: border-box;
  --fade: #0000, #000 var(--fade-start), #000 calc(100% - var(--fade-end)), #0000;
  mask-image: linear-gradient(calc(90deg * var(--way)), var(--fade));
}
.e-marquee > *, .e-marquee > * > * { display: flex; width: max-content; white-space: nowrap; flex-shrink: 0; }
.e-marquee > * { margin-inline: auto; }
/* A title passes by as it is read, whichever way the screen is written. */
.e-marquee:has([dir]:dir(ltr)) { direction: ltr; --way: 1; }
.e-marquee:has([dir]:dir(rtl)) { direction: rtl; --way: -1; }

/* Instead of the browser's signs for pictures that are broken, or whose turn to load hasn't come. */
.e-image[data-failed], .e-image:not([src]) { visibility: hidden; }

.e-trail { position: relative; }
.trail-copies, .trail-copies > * { position: absolute; inset: 0; pointer-events: none; }

.e-drawing, .e-svg, .e-vector_animation { display: block; box-sizing: border-box; min-width: 0; flex-shrink: 0; }
.e-drawing > svg { display: block; width: 100%; height: 100%; overflow: visible; }
.e-drawing > svg > * {
  white-space: pre; transition-property: d, fill, stroke, stroke-width, opacity;
  transition-duration: inherit; transition-timing-function: inherit;
}
.e-drawing > svg { transition-duration: inherit; transition-timing-function: inherit; transition-property: none; }
.e-response_curve { position: relative; box-sizing: border-box; min-width: 0; flex-shrink: 0; overflow: clip; }
.e-response_curve > svg { position: absolute; inset: 0; width: 100%; height: 100%; }
.e-svg > svg { display: block; width: 100%; height: 100%; }
.e-vector_animation[data-tinted] [fill]:not([fill=none]) { fill: currentColor; }
.e-vector_animation[data-tinted] [stroke]:not([stroke=none]) { stroke: currentColor; }
`
