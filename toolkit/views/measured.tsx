import { type ReactNode, useState } from 'react'
import { isEqual } from '#common/equality.ts'
import type { Room } from '../room.ts'
import { Inherited, inheritedKey, useInherited } from '../tree/inherited.tsx'
import { screenKey } from '../tree/view_context.ts'
import { type ElementProps, element } from './basic.ts'

/** The room around a view, as far as it is known before the page has laid the view out. */
export const roomKey = inheritedKey<Room>('room', isEqual)

/** How much a view can take, in pixels; `Infinity` along an axis without a limit. */
export interface AvailableSize {
  width: number
  height: number
}

export interface MeasuredProps extends ElementProps {
  children: (size: AvailableSize) => ReactNode
}

const MeasuredElement = element<
  ElementProps & { room: Room; onRoom: (room: Room) => void; children: ReactNode }
>('measured')

/** The room that is known above: at the outermost that of the window, or of a phone while there is none. */
export function useRoom(): Room {
  const window = useInherited(screenKey)?.window.value
  return useInherited(roomKey) ?? { width: window?.width ?? 390, height: window?.height ?? 844 }
}

/**
 * Builds its content by the room that there is for it. At first that is the room known above; where the page finds
 * another one, the content is built again before it is seen. A view beside others without `flex` has no limit along
 * their row or column, and nothing has one along the way of a scroller.
 */
export function Measured({ children, ...props }: MeasuredProps) {
  const around = useRoom()
  const [measured, setMeasured] = useState<Room>()
  const room = measured ?? around
  return (
    <MeasuredElement {...props} room={room} onRoom={setMeasured}>
      <Inherited of={roomKey} value={room}>
        {children({
          width: room.width ?? Number.POSITIVE_INFINITY,
          height: room.height ?? Number.POSITIVE_INFINITY,
        })}
      </Inherited>
    </MeasuredElement>
  )
}
