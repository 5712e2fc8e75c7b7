import type { CarControls, CarScreen } from '#common/car.ts'

const retryAfter = 500

let socket: WebSocket | undefined

/** Does something in the car. */
export function act<Name extends keyof CarControls>(
  name: Name,
  ...values: Parameters<CarControls[Name]>
): void {
  if (socket?.readyState === WebSocket.OPEN) socket.send(JSON.stringify([name, ...values]))
}

/** Without a screen there is no phone. One that comes back finds the plug as it was. */
export function followCar(show: (screen: CarScreen | undefined) => void): void {
  let wasPluggedIn = false
  const connect = () => {
    const address = new URL('car/socket', location.href)
    address.protocol = 'ws:'
    let isNew = true
    socket = new WebSocket(address)
    socket.onmessage = ({ data }) => {
      const screen = JSON.parse(data) as CarScreen
      if (isNew && wasPluggedIn && !screen.isPluggedIn) act('plugIn', true)
      isNew = false
      wasPluggedIn = screen.isPluggedIn
      show(screen)
    }
    socket.onclose = () => {
      show(undefined)
      setTimeout(connect, retryAfter)
    }
  }
  connect()
}
