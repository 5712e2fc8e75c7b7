/*
 * Switches between two contents on a signal from below. A view raises the notification, the
 * container catches it and hands `'second'` down as an inherited value, and the switchers under it
 * take that value over once their own condition is true. The container has no way back to
 * `'first'`: only a new mount starts over.
 */
import { type ReactNode, useRef, useState } from 'react'
import { type ValueListenable, ValueNotifier } from '#common/change_notifier.ts'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useValue } from '#toolkit/tree/follow.ts'
import { Inherited, inheritedKey, NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { fill } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'

export type SignaledSwitcherActiveContent = 'first' | 'second'

/** Rises from a view whose coming is the sign for the second contents. */
export class SignalActiveContentSwitchNotification {}

const activeContentKey = inheritedKey<SignaledSwitcherActiveContent>('active content')

/** All switchers in it show their second content from the first signal on. */
export function InheritedSignaledSwitcherContainer({ children }: { children?: ReactNode }) {
  const [active, setActive] = useState<SignaledSwitcherActiveContent>('first')
  const advance = () => {
    setActive('second')
    return true
  }
  return (
    <NotificationListener of={SignalActiveContentSwitchNotification} onNotification={advance}>
      <Inherited of={activeContentKey} value={active}>
        {children}
      </Inherited>
    </NotificationListener>
  )
}

export interface SignaledSwitcherProps {
  first: ReactNode
  second: ReactNode
  /** A signal has no effect before this is true. */
  additionalCondition?: ValueListenable<boolean>
  /** Both contents lie over each other, so that neither jumps when they change. */
  crossFadesInPlace?: boolean
}

/**
 * Shared by the switchers without a condition, so that they follow the same object on each render.
 */
const always = new ValueNotifier(true)

export function SignaledSwitcher({
  first,
  second,
  additionalCondition = always,
  crossFadesInPlace = false,
}: SignaledSwitcherProps) {
  // With no container above, the first content stays.
  const signalled = useInherited(activeContentKey) ?? 'first'
  const active = useRef(signalled)
  // While the condition is false, the ref keeps what was shown last. A signal that comes meanwhile
  // isn't lost: the inherited value stays `'second'` and is taken over in the render where the
  // condition is true.
  if (useValue(additionalCondition)) active.current = signalled
  const motion = useThemeMotion('mediumSlowGeneralWidgetSwap')
  const isFirst = active.current === 'first'
  if (!crossFadesInPlace)
    return (
      <Swapper alignment="fill" transition={{ away: { opacity: 0 }, ...motion }}>
        <View key={active.current}>{isFirst ? first : second}</View>
      </Swapper>
    )
  // Both contents stay mounted in this mode, so the faded one has to be kept from touches and
  // screen readers.
  const layer = (isShown: boolean) =>
    ({ motion, pointerEvents: isShown ? 'auto' : 'none', accessibilityHidden: !isShown }) as const
  return (
    <View style={{ flex: 1 }}>
      <View {...layer(isFirst)} style={[fill, { opacity: isFirst ? 1 : 0 }]}>
        {first}
      </View>
      <View {...layer(!isFirst)} style={[fill, { opacity: isFirst ? 0 : 1 }]}>
        {second}
      </View>
    </View>
  )
}
