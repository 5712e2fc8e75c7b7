import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { assetPath } from '#assets/asset.ts'
import type { Serve } from './screen_server.ts'

/** Nothing else that lies among the assets is for the page. */
const types: Record<string, string> = {
  '.woff2': 'font/woff2',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.json': 'application/json',
}

/** Gives the page the fonts, pictures and animations of the application. */
export const serveAssets: Serve = async (path, _request, response) => {
  const type = types[extname(path)]
  const bytes = type && (await readFile(assetPath(`assets/${path}`)).catch(() => undefined))
  if (!bytes) {
    response.writeHead(404).end()
    return
  }
  response.writeHead(200, {
    'Content-Type': type,
    'Cache-Control': 'max-age=86400',
    // An SVG that somebody opens by itself runs nothing.
    'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; img-src data:",
  })
  response.end(bytes)
}
