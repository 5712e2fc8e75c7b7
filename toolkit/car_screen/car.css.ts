import { fontFaceCss, fontStack } from '../text/fonts.ts'

/** Large and calm, to be read at a glance. By night nothing dazzles. */
export const carCss = `${fontFaceCss(file => `assets/fonts/${file}`)}
:root {
  --room: #c9ccd1; --dash: #4a4f57; --back: #eef0f3; --front: #fff; --text: #14181d; --quiet: #58616c;
  --line: #d5d9de; --light: #9a4a00; --lit: #ffe3c7;
}
@media (prefers-color-scheme: dark) {
  :root {
    --room: #16181b; --dash: #25292e; --back: #0c0e11; --front: #191d22; --text: #dfe3e8; --quiet: #929ba6;
    --line: #272c33; --light: #f5a94d; --lit: #3b2a16;
  }
}
* { box-sizing: border-box; margin: 0; }
[hidden] { display: none !important; }
body {
  background: var(--room); color: var(--text); font: 22px/1.25 ${fontStack('Lato')};
  -webkit-user-select: none; user-select: none;
}
#screen { min-height: 100vh; display: grid; place-content: safe center; gap: 20px; padding: 16px; }
button, input { font: inherit; color: inherit; background: none; border: 0; padding: 0; }
button { cursor: pointer; text-align: start; }
button:is(:disabled, [aria-disabled=true]) { cursor: default; }
:focus { outline: none; }
:focus-visible, [data-knob] :focus { outline: 4px solid var(--light); outline-offset: 2px; }
i { font: normal 38px/1 'Tarn Icon'; }
b { font-weight: 700; }
small { font-size: 18px; color: var(--quiet); }
h1 { font-size: 30px; line-height: 56px; }
h2 { font-size: 20px; color: var(--quiet); }
/* Each text runs its own way, and all stand on one side. */
b, small, h1, h2, .message, .waiting { unicode-bidi: plaintext; }
b, small, h1, h2 { text-align: left; }
b, small, h1 { overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }

.unit {
  position: relative; width: 1048px; height: 624px; border: 12px solid #000; border-radius: 26px; overflow: hidden;
  background: var(--back); display: grid; grid-template: minmax(0, 1fr) / 112px 1fr 336px;
  box-shadow: 0 12px 40px #0006;
}
nav { display: flex; flex-direction: column; background: var(--front); padding: 8px; gap: 8px; }
nav button {
  flex: 0 1 112px; display: grid; place-content: center; justify-items: center; gap: 8px; border-radius: 14px;
  font-size: 17px; text-align: center; color: var(--quiet);
}
nav button[aria-selected=true] { background: var(--lit); color: var(--light); }

.page { display: flex; flex-direction: column; min-width: 0; }
header { display: flex; align-items: center; gap: 12px; padding: 12px 20px 8px; }
header h1 { flex: 1; }
header button { width: 56px; height: 56px; display: grid; place-content: center; border-radius: 14px; background: var(--front); }
form input {
  width: 170px; height: 56px; padding: 0 20px; border-radius: 28px; background: var(--front); color: var(--text);
}
::placeholder { color: var(--quiet); }
.rows { flex: 1; overflow-y: auto; padding: 4px 20px 20px; scrollbar-width: none; }
section + section { margin-top: 20px; }
section header { padding: 0; min-height: 36px; margin-bottom: 6px; }
section header h2 { flex: 1; }
section header button { width: auto; height: auto; padding: 6px 12px; background: none; font-size: 18px; color: var(--light); }
section header i { font-size: 26px; }
.grid { display: grid; grid-template-columns: repeat(3, 168px); gap: 18px 16px; }
.list { display: grid; gap: 8px; }
.row { display: flex; align-items: center; gap: 16px; border-radius: 14px; min-width: 0; }
.list .row { padding: 8px; background: var(--front); min-height: 76px; }
.list .row:disabled { padding: 8px 16px; background: none; }
.list .row > .texts:first-child { padding: 0 12px; }
.list .row:not(:has(img)) small { white-space: normal; }
.grid .row { flex-direction: column; align-items: stretch; align-self: start; gap: 8px; }
.grid b { font-size: 20px; white-space: normal; display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 2; }
.row:active:enabled { opacity: 0.6; }
.mark { flex: none; color: var(--quiet); font-size: 16px; margin-inline-start: auto; }
.list .mark { padding-inline-end: 10px; }
.mark i { font-size: 24px; }
.mark + .mark { margin-inline-start: 0; }
.texts { display: flex; flex-direction: column; min-width: 0; }
.picture {
  position: relative; flex: none; width: var(--size); height: var(--size); border-radius: 10px; overflow: hidden;
  display: grid; place-content: center; background: var(--line); color: var(--quiet);
}
.picture img { position: absolute; inset: 0; width: 100%; height: 100%; object-fit: cover; }
.message { padding: 24px 8px; color: var(--quiet); white-space: pre-line; text-align: center; }

aside { background: var(--front); padding: 20px 20px 0; display: flex; flex-direction: column; min-height: 0; }
.playing { display: flex; gap: 16px; align-items: center; width: 100%; }
.playing b { white-space: normal; max-height: 3.75em; }
.time { display: flex; align-items: center; gap: 12px; margin: 14px 0 6px; font-size: 18px; color: var(--quiet); }
.time input { flex: 1; min-width: 0; height: 36px; accent-color: var(--light); }
.buttons { display: flex; justify-content: space-between; }
.buttons button { width: 88px; height: 72px; display: grid; place-content: center; border-radius: 14px; background: var(--back); }
.buttons i { font-size: 40px; }
.buttons.small { margin-top: 8px; gap: 8px; }
.buttons.small button { flex: 1; height: 56px; background: none; color: var(--quiet); }
.buttons.small i { font-size: 34px; }
.buttons.small [aria-pressed=true] { background: var(--lit); color: var(--light); }
.buttons button:is(:disabled, [aria-disabled=true]) { opacity: 0.35; }
.silence { margin-top: 14px; padding: 12px 16px; border-radius: 14px; background: var(--lit); color: var(--light); }
.silence:empty { display: none; }
.queue { flex: 1; min-height: 0; overflow-y: auto; padding: 14px 0 12px; scrollbar-width: none; }
.queue .row { width: 100%; padding: 6px 0; gap: 12px; font-size: 18px; }
.queue small { font-size: 16px; }
.queue i { font-size: 22px; }

.waiting {
  position: absolute; inset: 0; display: grid; place-content: center; padding: 0 160px; background: var(--back);
  font-size: 30px; text-align: center; white-space: pre-line;
}
.waiting:empty { display: none; }
output {
  position: absolute; left: 50%; bottom: 28px; translate: -50%; max-width: 80%; padding: 16px 28px; border-radius: 16px;
  background: var(--text); color: var(--back); opacity: 0; pointer-events: none;
}

.dash { display: flex; align-items: center; gap: 20px; color: #e8eaed; }
.dash [role=switch] {
  display: flex; align-items: center; gap: 12px; height: 56px; padding: 0 20px; border-radius: 28px;
  background: var(--dash); font-size: 20px;
}
.dash [role=switch]::before { content: ''; width: 14px; height: 14px; border-radius: 7px; background: #0006; }
.dash [role=switch][aria-checked=true]::before { background: #7ee08a; box-shadow: 0 0 10px #7ee08a; }
.dash form { flex: 1; }
.dash form input { width: 100%; background: var(--dash); color: inherit; }
.dash ::placeholder { color: #c3c8ce; }
.knob {
  width: 84px; height: 84px; border-radius: 50%; border: 6px solid var(--dash);
  background: repeating-conic-gradient(#6b717a 0 6deg, #444952 6deg 12deg);
}

/* Where the system forces its colours, grounds don't tell one thing from another. */
@media (forced-colors: active) {
  [aria-selected=true]:not(:focus), [aria-pressed=true]:not(:focus) { outline: 3px solid Highlight; outline-offset: -3px; }
  form input { border: 1px solid; }
  .dash [role=switch]::before { border: 2px solid; }
  .dash [role=switch][aria-checked=true]::before { background: Highlight; }
}
`
