import { type ReactNode, useState } from 'react'
import { isEqual } from '#common/equality.ts'
import { Inherited, inheritedKey, NotificationListener, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { insetsKey, useInsets } from '#toolkit/views/safe_area.tsx'
import { useAppUiConfiguration } from './app_ui_configuration.ts'
import { InheritedSectionParameters } from './section_parameters.tsx'
import { useTextDirection } from './text_direction.tsx'

const usualMargin = 16
const pageMarginKey = inheritedKey<number | undefined>('page margin')

/** Gives what is in it other margins than a page usually has. */
export function PageMargin({ margin, children }: { margin: number | undefined; children?: ReactNode }) {
  return (
    <Inherited of={pageMarginKey} value={margin}>
      {children}
    </Inherited>
  )
}

/** On a wide screen margins that go by its size, and so much room below each section; on all others the usual ones. */
export function TabletPageMargin({
  sectionSpacing,
  children,
}: {
  sectionSpacing?: number
  children?: ReactNode
}) {
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  const spaced = sectionSpacing === undefined || !isWideScreen ? undefined : { paddingBottom: sectionSpacing }
  return (
    <PageMargin margin={isWideScreen ? pageMargin : undefined}>
      {sectionSpacing === undefined ? (
        children
      ) : (
        <InheritedSectionParameters padding={spaced}>{children}</InheritedSectionParameters>
      )}
    </PageMargin>
  )
}

/** What the phone itself lays over the start and the end of the screen, such as a camera. */
export function useSideInsets(): { start: number; end: number } {
  const { left, right } = useInsets()
  return useTextDirection() === 'ltr' ? { start: left, end: right } : { start: right, end: left }
}

/** What a page's sections, headers and carousels keep clear at their sides. */
export function usePageMargins(): { start: number; end: number } {
  const margin = useInherited(pageMarginKey) ?? usualMargin
  const { start, end } = useSideInsets()
  return { start: margin + start, end: margin + end }
}

/** The same, as a style. */
export function usePagePadding() {
  const { start, end } = usePageMargins()
  return { paddingStart: start, paddingEnd: end }
}

/** How much of the screen's upper end the phone itself lays something over. Pages keep clear of more than that. */
export const statusBarHeightKey = inheritedKey<number>('status bar')

/** How much more that is, above their titles. */
export function useRoomAboveTitle(): number {
  const { top } = useInsets()
  return top - (useInherited(statusBarHeightKey) ?? top)
}

/** For pages whose title is scrolled away, or that have none: what is scrolled goes up to the edge. */
export function UpToStatusBar({ children }: { children: ReactNode }) {
  const insets = useInsets()
  const top = useInherited(statusBarHeightKey) ?? insets.top
  return (
    <Inherited of={insetsKey} value={{ ...insets, top }}>
      {children}
    </Inherited>
  )
}

/** Bands fill the width of phones, and keep the margins of wide screens. */
export function BandMargin({ children }: { children: ReactNode }) {
  const { isWideScreen, pageMargin } = useAppUiConfiguration()
  return <View style={{ paddingHorizontal: isWideScreen ? pageMargin : 0 }}>{children}</View>
}

// — Padding of a drawer's body that something in it asks for —

export interface SidePadding {
  readonly paddingLeft: number
  readonly paddingRight: number
}

/** Rises from a view that needs the room around it. */
export class DescendantPaddingChangeRequestNotification {
  readonly padding: SidePadding

  constructor(padding: SidePadding) {
    this.padding = padding
  }
}

const paddingKey = inheritedKey<SidePadding>('padding', isEqual)

export const useInheritedPadding = (): SidePadding | undefined => useInherited(paddingKey)

export function DescendantChangeableInheritedPadding({ children }: { children?: ReactNode }) {
  const [padding, setPadding] = useState<SidePadding>({ paddingLeft: 0, paddingRight: 0 })
  const take = (request: DescendantPaddingChangeRequestNotification) => {
    setPadding(request.padding)
    return true
  }
  return (
    <NotificationListener of={DescendantPaddingChangeRequestNotification} onNotification={take}>
      <Inherited of={paddingKey} value={padding}>
        {children}
      </Inherited>
    </NotificationListener>
  )
}
