/*
 * Shows short messages one after another in a bar at the bottom of a view. `Messages` holds them
 * in a queue whose first one is on show, and has a single timer, which belongs to that one. When
 * the first one changes, the timer is set anew and the listeners are told, upon which the bar
 * draws itself again. The views below reach the queue through `messagesKey`, and it ends with its
 * host.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import { ChangeNotifier } from '#common/change_notifier.ts'
import { clock, type Timer } from '#common/clock.ts'
import { useListenable } from '../tree/follow.ts'
import { Inherited, inheritedKey } from '../tree/inherited.tsx'
import { Pressable, Text, View } from './basic.ts'
import type { StyleProp } from './style.ts'

export interface Message {
  text: string
  action?: { label: string; onPress: () => void }
  /** In milliseconds; 4 seconds unless told otherwise. */
  duration?: number
  /** Laid over the host's look. */
  style?: StyleProp
}

/** Short messages that wait for their turn; each goes by itself. */
export class Messages extends ChangeNotifier {
  #queue: readonly Message[] = []
  #timer: Timer | undefined

  get current(): Message | undefined {
    return this.#queue[0]
  }

  show(message: Message): void {
    if (this.isDisposed) return
    this.#queue = [...this.#queue, message]
    // A message that has to wait neither touches the timer nor tells anybody, since the one on
    // show stays the same.
    if (this.#queue.length === 1) this.#start()
  }

  /** The next one takes its place. */
  hideCurrent(): void {
    if (this.#queue.length === 0) return
    this.#queue = this.#queue.slice(1)
    this.#start()
  }

  clear(): void {
    this.#queue = []
    this.#start()
  }

  override dispose(): void {
    // This comes first, so that no timer is left to fire after the end.
    this.clear()
    super.dispose()
  }

  /**
   * Gives the first message its full time from now on: of two without a `duration`, shown
   * together, the second goes after 8 seconds. With an empty queue it only stops the timer and
   * tells the listeners.
   */
  #start(): void {
    this.#timer?.cancel()
    if (this.current) this.#timer = clock.after(this.current.duration ?? 4000, () => this.hideCurrent())
    this.notifyListeners()
  }
}

/** The nearest host's messages. */
export const messagesKey = inheritedKey<Messages>('messages')

/** Shows the messages of the views below at its bottom edge. */
export function MessageHost({ barStyle, children }: { barStyle?: StyleProp; children?: ReactNode }) {
  const own = useRef<Messages>(undefined)
  own.current ??= new Messages()
  const messages = own.current
  useEffect(() => () => messages.dispose(), [messages])
  return (
    <View style={{ flex: 1 }}>
      <Inherited of={messagesKey} value={messages}>
        {children}
      </Inherited>
      <MessageBar messages={messages} style={barStyle} />
    </View>
  )
}

const barLook = {
  position: 'absolute',
  start: 16,
  end: 16,
  bottom: 16,
  flexDirection: 'row',
  alignItems: 'center',
  gap: 16,
  paddingHorizontal: 16,
  paddingVertical: 14,
  borderRadius: 4,
  backgroundColor: '#323232',
  color: '#fff',
  fontSize: 14,
  boxShadow: '0 3px 10px rgba(0, 0, 0, 0.3)',
} as const

function MessageBar({ messages, style }: { messages: Messages; style: StyleProp }) {
  useListenable(messages)
  const { current } = messages
  if (!current) return null
  const { text, action } = current
  return (
    <View testID="message_bar" accessibilityRole="alert" style={[barLook, style, current.style]}>
      <Text style={{ flex: 1 }}>{text}</Text>
      {action && (
        <Pressable
          testID="message_action"
          onPress={() => {
            // It goes before the action runs, so it is gone even if the action throws.
            messages.hideCurrent()
            action.onPress()
          }}
        >
          <Text style={{ fontWeight: 700 }}>{action.label}</Text>
        </Pressable>
      )}
    </View>
  )
}
