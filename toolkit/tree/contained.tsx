import { Component, type ReactNode } from 'react'
import { reportFailure } from '#common/failures.ts'
import { Text, View } from '../views/basic.ts'

interface ContainedProps {
  /** Names the place for a reader of the log. */
  what?: string
  /** Shown in place of the views that failed; a small notice unless told otherwise. */
  notice?: ReactNode
  /** What the views show: they are tried again when it is another one. */
  subject?: unknown
  children?: ReactNode
}

/** An error in the views below costs only them: it is logged, and a small notice takes their place. */
export class Contained extends Component<ContainedProps, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidCatch(error: unknown): void {
    reportFailure(error, this.props.what ?? 'A view')
  }

  override componentDidUpdate({ subject }: ContainedProps): void {
    if (this.state.failed && subject !== this.props.subject) this.setState({ failed: false })
  }

  override render(): ReactNode {
    if (!this.state.failed) return this.props.children
    return this.props.notice ?? <FailureNotice />
  }
}

function FailureNotice() {
  return (
    <View accessibilityRole="alert" style={{ padding: 12 }}>
      <Text style={{ fontSize: 13, opacity: 0.7 }}>This could not be shown.</Text>
    </View>
  )
}
