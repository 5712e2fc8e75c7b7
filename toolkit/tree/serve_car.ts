import type { ServerResponse } from 'node:http'
import type { WebSocket } from 'ws'
import { type Car, carControls } from '#common/car.ts'
import { reportFailure, unawaited } from '#common/failures.ts'
import { imageMimeTypeOf } from '#common/image_mime_type.ts'
import type { Serve } from './screen_server.ts'
import { bundle, sendPage, sendScript } from './served_page.ts'

const source = new URL('../car_screen/main.ts', import.meta.url)
const largestPicture = 1024

/** Gives a page the screen of a car, and its pictures. To be served under the name "car". */
export function serveCar(car: Car): Serve {
  let script: Promise<string> | undefined
  return async (path, _request, response) => {
    const [name, pixels, picture = ''] = path.split('/')
    if (name === '') sendPage(response, 'In the car', 'car/page.js')
    else if (name === 'page.js') sendScript(response, await (script ??= bundle(source)))
    else if (name === 'pictures') await sendPicture(car, response, Number(pixels), picture)
    else response.writeHead(404).end()
  }
}

/**
 * Tells the page what the screen shows, now and whenever that changes, and does in the car what is done there. A browser has
 * few requests under way at once: taps would wait for pictures.
 */
export const connectCar =
  (car: Car) =>
  (client: WebSocket): void => {
    const { screen } = car
    const tell = () => client.send(JSON.stringify(screen.value))
    tell()
    screen.addListener(tell)
    client.on('close', () => screen.removeListener(tell))
    client.on('error', error => reportFailure(error, "The connection to the car's screen"))
    client.on('message', data => unawaited(act(car, String(data)), 'What was done in the car'))
  }

async function act(car: Car, message: string): Promise<void> {
  const [name, ...values] = JSON.parse(message) as [string, ...never[]]
  const control = carControls.find(control => control === name)
  if (control) await (car[control] as (...values: never[]) => unknown).call(car, ...values)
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
