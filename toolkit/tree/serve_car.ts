import type { ServerResponse } from 'node:http'
import { json } from 'node:stream/consumers'
import { type Car, carControls } from '#common/car.ts'
import { imageMimeTypeOf } from '#common/image_mime_type.ts'
import type { Serve } from './screen_server.ts'
import { bundle, sendPage, sendScript } from './served_page.ts'

const source = new URL('../car_screen/main.ts', import.meta.url)
const largestPicture = 1024

/** Gives a page the screen of a car, and does in the car what is done there. To be served under the name "car". */
export function serveCar(car: Car): Serve {
  let script: Promise<string> | undefined
  return async (path, request, response) => {
    const [name, ...rest] = path.split('/')
    if (name === '') sendPage(response, 'In the car', 'car/page.js')
    else if (name === 'page.js') sendScript(response, await (script ??= bundle(source)))
    else if (name === 'screen') follow(car, response)
    else if (name === 'pictures') await sendPicture(car, response, Number(rest[0]), rest[1] ?? '')
    else if (name === 'controls' && request.method === 'POST') {
      const control = carControls.find(control => control === rest[0])
      const values = (await json(request)) as never[]
      if (control) await (car[control] as (...values: never[]) => unknown).call(car, ...values)
      response.writeHead(control ? 204 : 404).end()
    } else response.writeHead(404).end()
  }
}

/** What the screen shows now, and whenever that changes. */
function follow({ screen }: Car, response: ServerResponse): void {
  response.writeHead(200, { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-store' })
  const tell = () => response.write(`data: ${JSON.stringify(screen.value)}\n\n`)
  tell()
  screen.addListener(tell)
  response.on('close', () => screen.removeListener(tell))
}

async function sendPicture(car: Car, response: ServerResponse, pixels: number, name: string): Promise<void> {
  const isSize = Number.isInteger(pixels) && pixels > 0 && pixels <= largestPicture
  const bytes = isSize ? await car.picture(name, pixels).catch(() => undefined) : undefined
  const type = bytes && imageMimeTypeOf(bytes)
  if (!type) return void response.writeHead(404).end()
  // By its name it is always the same one.
  response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'max-age=3600' })
  response.end(bytes)
}
