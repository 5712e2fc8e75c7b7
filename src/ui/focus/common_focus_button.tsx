/*
 * Wraps FocusButton in a view that moves it from -50% to its resting place within 500 ms, and
 * passes the state and the tap on to it.
 */
import { FocusButton, type FocusButtonProps } from '#src/design_system/controls/buttons/focus_controls.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import { easeOutCubic } from '#toolkit/curves.ts'
import { View } from '#toolkit/views/basic.ts'

/**
 * These two reach FocusButton unchanged through the rest props; the three below are passed on as
 * enabled, active and onTap.
 */
export interface CommonFocusButtonProps extends Pick<FocusButtonProps, 'activeFilterCount' | 'automationId'> {
  isEnabled: boolean
  isActive: boolean
  onPressed: () => void
}

/** Opens the focus of a browser. It slides in when it first appears. */
export const CommonFocusButton = ({ isEnabled, isActive, onPressed, ...props }: CommonFocusButtonProps) => (
  <View
    motion={{ duration: 500, curve: easeOutCubic, from: { transform: [{ translateX: '-50%' }] } }}
    style={{ transform: [{ translateX: 0 }] }}
  >
    <FocusButton {...props} enabled={isEnabled} active={isActive} onTap={onPressed} label={useS().focus} />
  </View>
)
