/** A page of the maker's web site, for a phone's browser. `content` is HTML. */
export const webPage = (title: string, content: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>
  :root { color-scheme: light dark; --ink: #14213a; --quiet: #5d6a82; --paper: #ffffff; --edge: #d4dae6; --water: #2f5bd7 }
  @media (prefers-color-scheme: dark) {
    :root { --ink: #eef2fb; --quiet: #9aa7c0; --paper: #182033; --edge: #38435c; --water: #7c9dff }
  }
  * { box-sizing: border-box }
  body { margin: 0; min-height: 100vh; display: grid; place-items: center; padding: 24px; color: var(--ink);
    font: 16px/1.5 Lato, system-ui, sans-serif; background: linear-gradient(160deg, #c9d8f5, #eef1f8 45%, #f3e4dc) }
  @media (prefers-color-scheme: dark) { body { background: linear-gradient(160deg, #0d1426, #16203a 50%, #2a2233) } }
  main { width: 100%; max-width: 380px; padding: 32px 28px; border-radius: 20px; background: var(--paper);
    box-shadow: 0 20px 60px rgb(20 33 58 / 18%) }
  svg { display: block; width: 44px; color: var(--water) }
  h1 { margin: 16px 0 4px; font-size: 24px; line-height: 1.25 }
  p { margin: 0 0 20px; color: var(--quiet) }
  label { display: block; margin: 14px 0 6px; font-size: 14px }
  input { width: 100%; padding: 12px 14px; border: 1px solid var(--edge); border-radius: 10px; font: inherit;
    color: inherit; background: transparent }
  input:focus-visible, button:focus-visible { outline: 2px solid var(--water); outline-offset: 2px }
  button { width: 100%; margin-top: 24px; padding: 13px; border: 0; border-radius: 999px; font: inherit;
    font-weight: 700; color: var(--paper); background: var(--water); cursor: pointer }
  [role=alert] { margin: 0 0 8px; color: #c0392b }
  @media (prefers-color-scheme: dark) { [role=alert] { color: #ff9b8e } }
</style>
<main>
  <svg viewBox="0 0 44 44" fill="none" stroke="currentColor" stroke-width="3" stroke-linecap="round" aria-hidden="true">
    <path d="M4 26c6-6 12-6 18 0s12 6 18 0M4 35c6-6 12-6 18 0s12 6 18 0"/><circle cx="22" cy="11" r="6"/>
  </svg>
  <h1>${title}</h1>
${content}</main>
</html>
`
