/*
 * Shows short messages that close by themselves, built on modeless dialogs. `ToastBar.show` finds
 * the manager through the context, works out position, shape and time, and passes on a function
 * that builds the `ToastRow`. The manager opens the dialog, starts its timer and remembers both by
 * id; however the dialog closes, `onClose` clears that entry. A
 * `ModelessDialogToastManagerProvider` must therefore stand above the views that show toasts, and
 * without one a toast is only logged as an error.
 */
import { randomUUID } from 'node:crypto'
import { type ReactNode, useRef } from 'react'
import { clock, type Timer } from '#common/clock.ts'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { reportInput } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { themeKey, useThemeColor } from '#src/design_system/themes/theme.tsx'
import { Loggers } from '#src/logging/logging_category.ts'
import { appUiConfigurationOf, useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { ModelessDialog, type ModelessDialogSettings } from '#src/ui/overlays/modeless_dialog.tsx'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { Inherited, inheritedKey } from '#toolkit/tree/inherited.tsx'
import { screenKey, type ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { carried } from '#toolkit/views/carried.tsx'
import { Icon } from '#toolkit/views/picture.tsx'

// — Which toasts are on the screen —

interface ToastData {
  /**
   * The dialog and the timer that will close it belong together; an entry exists only while the
   * toast is up.
   */
  readonly dialog: ModelessDialog
  readonly timer: Timer
}

/**
 * What a caller may decide about the dialog. How it closes and where it is layered is the same for
 * all toasts and is set by the manager.
 */
type ToastSettings = Pick<
  ModelessDialogSettings,
  | 'build'
  | 'positionOffsets'
  | 'backgroundColorId'
  | 'shape'
  | 'contentPadding'
  | 'compactMaxWidth'
  | 'onToastActionTap'
>

/**
 * Shows toasts for their time, all at the same place: a later one lies on those before. One that has the id of another that
 * is still there isn't shown.
 */
class ModelessDialogToastManager {
  /**
   * Keyed by toast id. An id that is in here blocks further toasts with it.
   */
  readonly #toasts = new Map<string, ToastData>()

  showToast(
    context: ViewContext,
    settings: ToastSettings,
    { displayDurationMs, toastBarId }: { displayDurationMs: number; toastBarId: string },
  ): void {
    // The earlier toast stays as it is: neither its text nor its remaining time changes.
    if (this.#toasts.has(toastBarId)) return
    const dialog = new ModelessDialog({
      ...settings,
      showCloseButton: false,
      isSwipeToClose: true,
      observeViewInsets: true,
      useRootOverlay: true,
      // Reached by a swipe, a tap, the timer or `closeToastWithId` alike, so the cleaning up
      // stands here alone. Without the deletion the id would stay taken and its toast could never
      // be shown again.
      onClose: () => {
        this.#toasts.get(toastBarId)?.timer.cancel()
        this.#toasts.delete(toastBarId)
      },
    })
    dialog.show(context)
    // A dialog that didn't get onto the screen is not recorded and gets no timer, so its id stays
    // free for another try.
    if (!dialog.isDisplayed) return
    // Time starts once the toast is shown. Closing the dialog leads to `onClose`, which removes
    // the entry.
    const timer = clock.after(displayDurationMs, () => void dialog.close())
    this.#toasts.set(toastBarId, { dialog, timer })
  }

  closeToastWithId(toastBarId: string): void {
    // An unknown id is ignored. The entry isn't deleted here, since `onClose` does that.
    void this.#toasts.get(toastBarId)?.dialog.close()
  }
}

/** Where views find who shows their toasts. */
export const toastManagerKey = carried(inheritedKey<ModelessDialogToastManager>('toasts'))

export function ModelessDialogToastManagerProvider({ children }: { children?: ReactNode }) {
  const manager = useRef<ModelessDialogToastManager>(undefined)
  // Made on the first render and kept for the provider's life. A new one on each render would
  // forget the toasts on the screen, and their ids would no longer hold back duplicates.
  manager.current ??= new ModelessDialogToastManager()
  return (
    <Inherited of={toastManagerKey} value={manager.current}>
      {children}
    </Inherited>
  )
}

// — What they look like —

const looks = {
  info: {
    background: colorIds.dialogSurface,
    title: colorIds.title,
    subTitle: colorIds.title,
    action: colorIds.action,
  },
  softError: {
    background: colorIds.secondaryFill,
    title: colorIds.primaryText,
    subTitle: colorIds.secondaryText,
    action: colorIds.action,
  },
  error: {
    background: colorIds.errorToast,
    title: colorIds.alertButtonText,
    subTitle: colorIds.alertButtonText,
    action: colorIds.alertButtonText,
  },
} as const
export type ToastBarType = keyof typeof looks

export interface ToastBarOptions {
  /**
   * Needed even with a `titleView`, because taps are reported with this text.
   */
  title: string
  /** Shown in place of the title's text. */
  titleView?: ReactNode
  subTitle?: string
  /** Takes the toast's colour. */
  leadingIcon?: ReactNode
  isLeadingIconInCircle?: boolean
  /** What a tap on the toast does; an icon may stand for it. */
  actionTitle?: string
  /**
   * Shown only if there is no `actionTitle`. Neither does anything by itself: the tap is that of
   * the whole toast.
   */
  actionIcon?: ReactNode
  isWrappingTitle?: boolean
  isWrappingSubtitle?: boolean
  /** Answers whether the toast closes. */
  onToastActionTap?: () => Promise<boolean> | boolean
  /** In place of the theme's time. */
  displayDurationMs?: number
}

const alert = <Icon name="alert" />

/** A short message at the foot of the screen, which goes by itself. */
export class ToastBar {
  readonly #type: ToastBarType
  readonly #options: ToastBarOptions

  constructor(type: ToastBarType, options: ToastBarOptions) {
    this.#type = type
    this.#options = options
  }

  /** For toasts that must not pile up, or that somebody closes, give an id. */
  show(context: ViewContext, toastBarId: string = randomUUID()): void {
    // The default id is random, so toasts without one of their own never hold each other back.
    const manager = context.read(toastManagerKey)
    if (!manager) return Loggers.system.severe('No ModelessDialogToastManager found in the tree')
    const { title, onToastActionTap } = this.#options
    // Read once, when the toast is shown, so a later change of layout doesn't move it. With a bar
    // of 80 and an inset of 34, a narrow screen puts the toast 114 from the bottom and a wide one
    // 80.
    const { isWideScreen, nowPlayingBarTotalHeight } = appUiConfigurationOf(context)
    // Counts as 0 where no screen or window size is known.
    const bottomInset = context.read(screenKey)?.window.value?.insets.bottom ?? 0
    // Handed on only if there is an action, which is what makes the `!` below hold. The tap is
    // reported first, and the action's answer then decides whether the toast closes.
    const tap = () => {
      reportInput(context, title, 'toast tapped')
      return onToastActionTap!()
    }
    manager.showToast(
      context,
      {
        build: () => <ToastRow type={this.#type} {...this.#options} />,
        positionOffsets: { bottom: nowPlayingBarTotalHeight + (isWideScreen ? 0 : bottomInset) },
        backgroundColorId: looks[this.#type].background,
        onToastActionTap: onToastActionTap && tap,
        ...(isWideScreen && {
          shape: { borderRadius: 999 },
          contentPadding: { paddingHorizontal: 24, paddingVertical: 12 },
          compactMaxWidth: 560,
        }),
      },
      { toastBarId, displayDurationMs: this.#displayTimeIn(context) },
    )
  }

  static showInfoToast(context: ViewContext, title: string, icon?: IconName): void {
    new ToastBar('info', { title, ...(icon && { leadingIcon: <Icon name={icon} /> }) }).show(context)
  }

  static showErrorToast(
    context: ViewContext,
    title: string,
    { toastBarId, ...options }: Omit<ToastBarOptions, 'title'> & { toastBarId?: string } = {},
  ): void {
    // The options come after the alert icon, so a caller can replace it. An undefined `toastBarId`
    // makes `show` choose a random one.
    new ToastBar('error', { title, leadingIcon: alert, ...options }).show(context, toastBarId)
  }

  /**
   * A toast's own time wins, then the theme's, which differs for toasts that can be tapped. With
   * `displayDurationMs: 8000` the theme isn't asked. If there is no theme either, the time is 0
   * and the toast closes at once.
   */
  #displayTimeIn(context: ViewContext): number {
    const { displayDurationMs, onToastActionTap } = this.#options
    const type = onToastActionTap
      ? 'generalTransientInteractiveMessageDisplay'
      : 'generalTransientMessageDisplay'
    return displayDurationMs ?? context.read(themeKey)?.durationForDisplayEventOfType(type) ?? 0
  }
}

function ToastRow({
  type,
  title,
  titleView,
  subTitle,
  leadingIcon,
  isLeadingIconInCircle = false,
  actionTitle,
  actionIcon,
  isWrappingTitle = false,
  isWrappingSubtitle = false,
}: ToastBarOptions & { type: ToastBarType }) {
  const look = looks[type]
  const { isWideScreen } = useAppUiConfiguration()
  // A text goes before an icon, and an empty text counts as none. It wraps if the title does, so
  // that both behave alike in a narrow toast.
  const action = actionTitle ? (
    <BodyText bodyTextType="bodyText2" highlightValue colorId={look.action} wrapText={isWrappingTitle}>
      {actionTitle}
    </BodyText>
  ) : (
    actionIcon
  )
  // The left part may shrink and the action stands at the far end, so a long title gives way to
  // it. With `titleView` the title's wrapping and colour have no effect here, and the view must
  // see to its own.
  return (
    <View
      testID="toast_bar"
      accessibilityRole="alert"
      style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}
    >
      <View style={{ flexDirection: 'row', alignItems: 'center', flexShrink: 1, gap: 8 }}>
        {leadingIcon && (
          <LeadingIcon colorId={look.subTitle} isInCircle={isLeadingIconInCircle}>
            {leadingIcon}
          </LeadingIcon>
        )}
        <View style={{ flexShrink: 1 }}>
          {titleView ?? (
            <BodyText
              bodyTextType="bodyText2"
              highlightValue
              colorId={look.title}
              wrapText={isWrappingTitle}
              overflowType="ellipsis"
            >
              {title}
            </BodyText>
          )}
          {subTitle && (
            <BodyText
              bodyTextType="bodyText2"
              colorId={look.subTitle}
              wrapText={isWrappingSubtitle}
              overflowType="ellipsis"
            >
              {subTitle}
            </BodyText>
          )}
        </View>
      </View>
      {action && <View style={isWideScreen && { marginStart: 16 }}>{action}</View>}
    </View>
  )
}

function LeadingIcon({
  colorId,
  isInCircle,
  children,
}: {
  colorId: string
  isInCircle: boolean
  children: ReactNode
}) {
  // White if the theme has no such colour, as the icon and the circle's border both need one. The
  // icon inside isn't given a colour directly; it takes that of the view around it.
  const color = useThemeColor(colorId) ?? '#ffffff'
  const circle = { width: 40, height: 40, borderRadius: '50%', borderWidth: 2, borderColor: color } as const
  return (
    <View style={[{ color, alignItems: 'center', justifyContent: 'center' }, isInCircle && circle]}>
      {children}
    </View>
  )
}
