/** How routes and what they show above each other lie. */
export const overlaysCss = `
.e-navigator { position: relative; flex: 1 1 auto; min-width: 0; min-height: 0; overflow: clip; }
.e-route { position: absolute; inset: 0; isolation: isolate; }
.e-route[data-covered] { content-visibility: hidden; }
.route-barrier { position: absolute; inset: 0; }
.route-stage { position: absolute; inset: 0; display: flex; flex-direction: column; outline: none; }
.route-stage > * { flex: 1 1 auto; }
.e-route:has(> [data-swiped]) { overflow: clip; }
.route-stage[data-swiped] { box-shadow: 0 0 24px #0006; }
.e-route[data-barrier] > .route-stage { pointer-events: none; }
:where(.e-route[data-barrier] > .route-stage) > * { pointer-events: auto; }

.e-dialog_place {
  display: flex; flex-direction: column; align-items: center; justify-content: center; min-height: 0;
  padding: var(--inset-top) var(--inset-right) max(var(--inset-bottom), var(--inset-keyboard)) var(--inset-left);
}
.e-dialog_place > * { max-width: 100%; flex-shrink: 1; }

.e-sheet {
  display: flex; flex-direction: column; position: relative; box-sizing: border-box; flex: 0 1 auto; min-height: 0;
  width: 100%; max-width: 640px; max-height: 100%; margin: auto auto 0; border: 0 solid;
}
.e-sheet[data-safe] {
  width: calc(100% - var(--inset-left) - var(--inset-right)); max-height: calc(100% - var(--inset-top));
}
.e-sheet:has(.e-draggable_sheet) { height: 100%; }
.e-sheet > * { min-height: 0; }

.e-draggable_sheet {
  flex: 1 1 auto; min-height: 0; display: flex; flex-direction: column; justify-content: flex-end; pointer-events: none;
}
.draggable-part { display: flex; flex-direction: column; pointer-events: auto; }
.draggable-part > * { flex: 1 1 0; }
.draggable-part[data-fits] > * { flex: 0 1 auto; }

.e-anchored {
  position: absolute; display: flex; flex-direction: column; box-sizing: border-box; border: 0 solid;
  max-width: calc(100% - 16px); max-height: calc(100% - 16px);
}
.e-anchored:where([role=menu]) { min-width: 112px; padding-block: 8px; }
.route-stage > .e-anchored { flex: none; }
.e-anchored[data-arrow]::before {
  content: ''; position: absolute; top: calc(-1 * var(--arrow-length)); height: var(--arrow-length);
  left: calc(var(--arrow-x) - var(--arrow-width) / 2); width: var(--arrow-width); background: var(--arrow-color);
  clip-path: polygon(50% 0, 100% 100%, 0 100%);
}
.e-anchored[data-arrow=down]::before { top: 100%; clip-path: polygon(0 0, 100% 0, 50% 100%); }

[data-passes] { pointer-events: none; }
:where([data-passes]) > * { pointer-events: auto; }
`
