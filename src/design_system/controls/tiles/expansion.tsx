import { type ReactNode, useState } from 'react'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { CutOff, View } from '#toolkit/views/basic.ts'
import { LazyList, useStaysBuilt } from '#toolkit/views/lazy_list.tsx'
import { Resizing } from '#toolkit/views/resizing.ts'
import type { StyleProp } from '#toolkit/views/style.ts'
import { Swapper } from '#toolkit/views/swapper.tsx'
import { SecondaryTextLink } from '../buttons/text_links.tsx'
import { InteractionScaler } from '../interaction_scaler.tsx'

export type ExpansionState = 'collapsed' | 'expanded'
/** Such as "Show more" for what is collapsed and "Show less" for what is expanded. */
export type ExpansionLabel = (state: ExpansionState) => string

export interface ExpansionSectionButtonProps {
  state: ExpansionState
  labelForState: ExpansionLabel
  onTap: () => void
  style?: StyleProp
}

function ExpansionSectionButton({ state, labelForState, onTap, style }: ExpansionSectionButtonProps) {
  const context = useViewContext()
  const motion = useThemeMotion('generalWidgetSwap')
  const label = labelForState(state)
  const press = () => {
    reportInput(context, 'Show more/show less', 'tap')
    onTap()
  }
  return (
    <View style={[{ width: 'fit-content', alignSelf: 'center' }, style]}>
      <InteractionScaler>
        <Swapper transition={{ away: { opacity: 0 }, ...motion }}>
          <SecondaryTextLink
            key={label}
            text={label}
            icon={state === 'collapsed' ? 'expand' : 'collapse'}
            onTap={press}
          />
        </Swapper>
      </InteractionScaler>
    </View>
  )
}

const other = (state: ExpansionState): ExpansionState => (state === 'collapsed' ? 'expanded' : 'collapsed')

export interface ExpansionContainerProps {
  /** What is higher is cut there, until a person wants to see all of it. */
  collapsedHeight: number
  /** As a function it can leave out what is cut: of long lists, only that much is built at once. */
  children: ReactNode | ((state: ExpansionState) => ReactNode)
  labelForState: ExpansionLabel
}

/** Rows grow a little under the pointer, and nothing of them is cut then. */
const growth = 12

export function ExpansionContainer({ collapsedHeight, children, labelForState }: ExpansionContainerProps) {
  const [state, setState] = useState<ExpansionState>('collapsed')
  const [fullHeight, setFullHeight] = useState<number>()
  const { duration } = useThemeMotion(state === 'collapsed' ? 'regionExpansion' : 'regionContraction')
  const fade = useThemeMotion('generalWidgetSwap')
  useStaysBuilt()
  return (
    <View motion={fade} style={{ opacity: fullHeight === undefined ? 0 : 1 }}>
      <Resizing motion={{ duration, curve: 'linear' }}>
        <CutOff
          style={[
            { marginTop: -growth, marginHorizontal: -growth, paddingTop: growth, paddingHorizontal: growth },
            state === 'collapsed' && { maxHeight: collapsedHeight + growth },
          ]}
        >
          <View onLayout={({ height }) => setFullHeight(height)}>
            {typeof children === 'function' ? children(state) : children}
          </View>
        </CutOff>
      </Resizing>
      {(fullHeight ?? 0) > collapsedHeight && (
        <ExpansionSectionButton
          state={state}
          labelForState={labelForState}
          onTap={() => setState(other(state))}
        />
      )}
    </View>
  )
}

export interface SliverExpansionContainerProps {
  itemCount: number
  itemBuilder: (index: number) => ReactNode
  /** So many are always seen. */
  collapsedItemCount: number
  labelForState: ExpansionLabel
  /** Of the place of the button. */
  buttonStyle?: StyleProp
}

/** A list of which only the first items are seen, until a person wants to see all of them. */
export function SliverExpansionContainer({
  itemCount,
  itemBuilder,
  collapsedItemCount,
  labelForState,
  buttonStyle,
}: SliverExpansionContainerProps) {
  const [state, setState] = useState<ExpansionState>('collapsed')
  const shownCount = state === 'collapsed' ? Math.min(collapsedItemCount, itemCount) : itemCount
  return (
    <>
      <LazyList count={shownCount} render={itemBuilder} />
      {collapsedItemCount < itemCount && (
        <ExpansionSectionButton
          state={state}
          labelForState={labelForState}
          onTap={() => setState(other(state))}
          style={buttonStyle}
        />
      )}
    </>
  )
}
