import { type ReactNode, useEffect, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { PrimaryButton, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import {
  FocusCloseIconButton,
  FocusDividerWithShadow,
} from '#src/design_system/controls/buttons/focus_controls.tsx'
import { ThreeDotsLoader } from '#src/design_system/controls/indicators/loading_displays.tsx'
import { useColorTheme, useTextTheme } from '#src/design_system/themes/main_theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { S } from '#src/l10n/s.ts'
import { easeInOut } from '#toolkit/curves.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { Svg } from '#toolkit/views/picture.tsx'
import { useInsets } from '#toolkit/views/safe_area.tsx'
import { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { FilterSectionsView } from './filter_sections.tsx'
import type { FocusCubit } from './focus_cubit.ts'
import { focusKey, useFocusCubit, useFocusDialogLayout, useFocusState } from './focus_scope.tsx'
import { showFocusSheet, useKeyboardHeight } from './focus_sheet.tsx'

/** Lets a person choose a focus; `onApply` is called when it holds. Left in any other way, nothing has changed. */
export function showFocusDialog(context: ViewContext, cubit: FocusCubit, onApply: () => void): void {
  const show = async () => {
    cubit.saveSnapshot()
    cubit.reportDrawer('opened')
    await showFocusSheet(
      context,
      route => (
        <Inherited of={focusKey} value={cubit}>
          <FocusDialog close={() => route.close()} onApply={onApply} />
        </Inherited>
      ),
      { label: S.of(context).focus },
    )
    cubit.reportDrawer('closed')
    cubit.restoreSnapshot()
  }
  unawaited(show(), 'the focus of a browser')
}

interface FocusDialogProps {
  close: () => void
  onApply: () => void
}

/** What it offers and what its buttons do are decided together, when it opens. */
function FocusDialog({ close, onApply }: FocusDialogProps) {
  const s = useS()
  const { fieldText } = useTextTheme()
  const cubit = useFocusCubit()
  const [isOffline] = useState(cubit.isOffline)
  const [scroller] = useState(() => new ScrollHandle())
  const keyboard = useKeyboardHeight()
  const end = () => {
    cubit.discardSnapshot()
    close()
  }
  const reset = () => {
    if (!isOffline) cubit.reportFilters('reset')
    cubit.clearFilters()
    end()
    onApply()
  }
  const apply = () => {
    cubit.reportFilters('applied')
    end()
    onApply()
  }
  return (
    <>
      <FocusDialogTitle scroller={scroller} close={close} />
      {isOffline ? (
        <View style={{ flex: 1, justifyContent: 'center', padding: 24 }}>
          <Text style={[fieldText, { textAlign: 'center' }]}>{s.focusOfflineResetExplanation}</Text>
        </View>
      ) : (
        <FilterSectionsView automationId="focus_dialog" scroller={scroller} />
      )}
      {keyboard < 40 && (
        <Buttons
          secondary={{ label: isOffline ? s.cancel : s.reset, onTap: isOffline ? end : reset }}
          primary={{ label: isOffline ? s.reset : <ApplyLabel />, onTap: isOffline ? reset : apply }}
        />
      )}
    </>
  )
}

interface FocusDialogTitleProps {
  scroller: ScrollHandle
  close: () => void
}

const motion = { duration: 200, curve: easeInOut }

/** Makes room once what lies below it is scrolled. */
function FocusDialogTitle({ scroller, close }: FocusDialogTitleProps) {
  const s = useS()
  const { ink, hairline } = useColorTheme()
  const { titlePadding, closeButtonMargin, showsTitleIcon, keepsTitleSmall } = useFocusDialogLayout()
  const [isAtTop, setIsAtTop] = useState(true)
  useEffect(() => {
    const follow = () => setIsAtTop((scroller.offset ?? 0) < 15)
    scroller.addListener(follow)
    return () => scroller.removeListener(follow)
  }, [scroller])
  const iconSize = isAtTop ? 16 : 14
  const fontSize = isAtTop && !keepsTitleSmall ? 40 : 27
  return (
    <>
      <View style={[{ flexDirection: 'row', alignItems: 'center', gap: 16 }, titlePadding]}>
        {showsTitleIcon && (
          <Svg
            source="assets/images/image_icons/vector/focus.svg"
            motion={motion}
            style={{ width: iconSize, height: iconSize, color: ink }}
          />
        )}
        <Text
          accessibilityRole="header"
          motion={motion}
          style={{
            flex: 1,
            fontFamily: 'Grifo M',
            fontWeight: 500,
            fontSize,
            lineHeight: fontSize,
            color: ink,
          }}
        >
          {s.focus}
        </Text>
        <View style={[{ alignSelf: 'flex-start' }, closeButtonMargin]}>
          <FocusCloseIconButton accessibilityLabel={s.close} onTap={close} />
        </View>
      </View>
      <View style={{ height: 1, backgroundColor: hairline }} />
    </>
  )
}

/** With how many items are left, as far as is known. */
function ApplyLabel() {
  const { queryInfo, isQueryLoading } = useFocusState()
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
      <Text>{useS().apply}</Text>
      {/* Brackets turn round where one writes from right to left. */}
      <View style={{ flexDirection: 'row', alignItems: 'center', direction: 'ltr' }}>
        <Text>(</Text>
        {isQueryLoading ? <ThreeDotsLoader /> : <Text>{`${queryInfo.totalCount}`}</Text>}
        <Text>)</Text>
      </View>
    </View>
  )
}

interface ButtonFacts {
  label: ReactNode
  onTap: () => void
}

function Buttons({ secondary, primary }: { secondary: ButtonFacts; primary: ButtonFacts }) {
  const { buttonsPadding, buttonsMinimumInset } = useFocusDialogLayout()
  const { bottom } = useInsets()
  // They are as wide as the screen allows, so their texts may come near to their ends.
  const share = {
    style: { flex: 1 },
    buttonStyle: { padding: { paddingStart: 8, paddingTop: 0, paddingEnd: 8, paddingBottom: 0 } },
  }
  return (
    <View style={{ paddingBottom: Math.max(bottom, buttonsMinimumInset) }}>
      <FocusDividerWithShadow shadowAbove />
      <View style={[{ flexDirection: 'row', gap: 16 }, buttonsPadding]}>
        <SecondaryButton {...share} automationId="focus_reset" onTap={secondary.onTap}>
          {secondary.label}
        </SecondaryButton>
        <PrimaryButton {...share} automationId="focus_done" onTap={primary.onTap}>
          {primary.label}
        </PrimaryButton>
      </View>
    </View>
  )
}
