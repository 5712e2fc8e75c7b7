/*
 * Builds a bare HTML page around one script and sends page or script with shared headers. `bundle`
 * makes the script's text but doesn't keep it, so a caller that wants to bundle once must hold on
 * to the promise.
 */
import type { ServerResponse } from 'node:http'
import { fileURLToPath } from 'node:url'
import { fontFiles } from '../text/fonts.ts'
import { bundled } from './bundled.ts'

/** Sends a page that is made by a script of ours, which it finds at `script`. */
export const sendPage = (response: ServerResponse, title: string, script: string): void =>
  send(response, 'text/html; charset=utf-8', htmlOf(title, script))

export const sendScript = (response: ServerResponse, text: string): void =>
  send(response, 'text/javascript; charset=utf-8', text)

function send(response: ServerResponse, type: string, body: string): void {
  response.writeHead(200, {
    'Content-Type': type,
    'Cache-Control': 'no-store',
    'Content-Security-Policy':
      "default-src 'self'; img-src 'self' data: blob:; media-src 'self' blob:; style-src 'self' 'unsafe-inline'; frame-src http://127.0.0.1:*; frame-ancestors 'none'",
  })
  response.end(body)
}

/** One script of all that `source` imports. */
export async function bundle(source: URL): Promise<string> {
  // One entry point gives one output, the first in the list. It is "iife" because the page loads
  // it with a plain script tag, which can't take `import`.
  const [script] = await bundled({
    entryPoints: [fileURLToPath(source)],
    minify: true,
    format: 'iife',
    target: 'chrome120',
  })
  return script!.text
}

/**
 * Several entries may share a file, and the `Set` leaves one link for it. Without `crossorigin`
 * the browser would fetch the font a second time.
 */
const preloads = [...new Set(fontFiles.map(({ file }) => file))]
  .map(file => `<link rel="preload" href="assets/fonts/${file}" as="font" crossorigin>`)
  .join('\n')

/**
 * The script comes after `main`, so the element exists when it runs.
 */
const htmlOf = (title: string, script: string) => `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover, interactive-widget=overlays-content">
<meta name="color-scheme" content="light dark">
<title>${title}</title>
${preloads}
<main id="screen"></main>
<script src="${script}"></script>
`
