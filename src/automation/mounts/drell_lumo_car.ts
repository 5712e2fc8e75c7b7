import * as z from 'zod'
import { type Car, carControls } from '#common/car.ts'
import { type DrellLumoRouteMount, ok, type Routes, readBodyAs } from '../server/route.ts'

const wish = z.object({
  type: z.enum(carControls),
  values: z.array(z.union([z.string(), z.number(), z.boolean()])).default([]),
})
const expected = `body must be {"type": one of ${carControls.join(', ')}, "values": [...]}`

/** What a person in the car has: to see its screen, and to use it. */
export class DrellLumoCar implements DrellLumoRouteMount {
  readonly prefix = ''
  readonly #car: Car

  constructor(car: Car) {
    this.#car = car
  }

  readonly routes: Routes = {
    '/state': { GET: { answer: () => ok(this.#car.screen.value) } },
    '/action': {
      POST: {
        slot: 'action',
        refusalStart: { success: false },
        answer: async ({ readBody }) => {
          const { type, values } = readBodyAs(wish, await readBody(), expected)
          await (this.#car[type] as (...values: unknown[]) => Promise<void>).apply(this.#car, values)
          return ok({ success: true })
        },
      },
    },
  }
}
