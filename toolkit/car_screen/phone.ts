import type { CarControls, CarScreen } from '#common/car.ts'

/** Does something in the car. */
export function act<Name extends keyof CarControls>(
  name: Name,
  ...values: Parameters<CarControls[Name]>
): void {
  void fetch(`car/controls/${name}`, { method: 'POST', body: JSON.stringify(values) }).catch(() => {})
}

/** Without a screen there is no phone. One that comes back finds the plug as it was. */
export function followCar(show: (screen: CarScreen | undefined) => void): void {
  const screens = new EventSource('car/screen')
  let wasPluggedIn = false
  let isNew = true
  screens.onmessage = ({ data }) => {
    const screen = JSON.parse(data) as CarScreen
    if (isNew && wasPluggedIn && !screen.isPluggedIn) act('plugIn', true)
    isNew = false
    wasPluggedIn = screen.isPluggedIn
    show(screen)
  }
  screens.onerror = () => {
    isNew = true
    show(undefined)
  }
}
