/*
 * Draws the focus button with its badge, the close button and section titles of the sheet, the
 * menu for all or any, and a divider. A press on the mode icon measures that icon, places a menu
 * below or above it and waits for a boolean, which then goes to the owner through
 * `onCriteriaModeChanged`. Nothing here stores whether a focus is active, a section is expanded or
 * all must match. These come in as props, so a choice is seen once the owner renders with the new
 * value.
 */
import { unawaited } from '#common/failures.ts'
import {
  useButtonTheme,
  useColorTheme,
  useMainTheme,
  useTextTheme,
} from '#src/design_system/themes/main_theme.tsx'
import type { Rect } from '#toolkit/protocol.ts'
import { screenKey, useViewContext, type ViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { Menu, type MenuEntry, type MenuFrame, showMenu } from '#toolkit/views/menu.tsx'
import { Icon, Svg } from '#toolkit/views/picture.tsx'
import { derivedAutomationId } from '../automation_id.tsx'
import { PressableScaler } from '../pressable_scaler.tsx'
import { ButtonFrame, ButtonLabel } from './buttons.tsx'

/*
 * What the focus of a library browser is made of: the button that opens it, and the parts of its sheet. A focus narrows
 * the library down by categories, each of which matches all or any of the values that are chosen in it.
 */

const images = 'assets/images/image_icons/vector'
/**
 * Laid out as a constant that is shared by the button, the section title and the menu options; a
 * change here moves all three.
 */
const row = { flexDirection: 'row', alignItems: 'center' } as const

export interface FocusButtonProps {
  enabled: boolean
  /** Whether the library is narrowed down at the moment. */
  active: boolean
  onTap: () => void
  label: string
  /** Shown at its corner while it is active. */
  activeFilterCount?: number
  automationId?: string
}

export function FocusButton({
  enabled,
  active,
  onTap,
  label,
  activeFilterCount,
  automationId,
}: FocusButtonProps) {
  // The look depends on both flags, so a disabled button can still look different while a focus is
  // active. The badge depends on `active` and on a count being given; a count of 0 is shown as
  // well.
  const buttonStyle = useButtonTheme().focusButtonStyle(enabled, active)
  return (
    <PressableScaler style={{ width: 'fit-content' }}>
      <ButtonFrame
        automationId={automationId}
        buttonStyle={buttonStyle}
        height={32}
        isSquare={false}
        enabledState={enabled ? 'enabled' : 'disabled'}
        scalingState="disabled"
        accessibilityState={{ selected: active }}
        onPress={onTap}
      >
        <View style={[row, { gap: 8, maxWidth: '100%' }]}>
          <Svg source={`${images}/focus.svg`} style={{ width: 16, height: 16 }} />
          <ButtonLabel>{label}</ButtonLabel>
        </View>
      </ButtonFrame>
      {active && activeFilterCount !== undefined && <FocusButtonBadge count={activeFilterCount} />}
    </PressableScaler>
  )
}

/**
 * Lies over the corner of the button without taking room in its layout. It lets touches through,
 * so a press on the badge is not lost to it.
 */
function FocusButtonBadge({ count }: { count: number }) {
  const { ink, dialogSurface, brightness } = useColorTheme()
  // `edge` colours both the border and the digits, so that they stand out from the fill in the
  // same way. Outside the light theme it is a fixed grey in place of the theme's dialog surface.
  const [fill, edge] = brightness === 'light' ? [ink, dialogSurface] : [ink, '#2c2c2e']
  return (
    <View
      pointerEvents="none"
      style={{
        position: 'absolute',
        top: -6,
        end: -4,
        height: 20,
        minWidth: 20,
        // As wide with one digit as with two.
        paddingHorizontal: count > 9 ? 3 : 6,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 10,
        borderWidth: 2,
        borderColor: edge,
        backgroundColor: fill,
      }}
    >
      <Text style={[useTextTheme().focusBadgeText, { color: edge }]}>{`${count}`}</Text>
    </View>
  )
}

export interface FocusCloseIconButtonProps {
  onTap: () => void
  /** What a screen reader calls it. */
  accessibilityLabel: string
  size?: number
}

/**
 * The slop widens the touch area on all sides: an icon of 24 takes touches over 24 + 2 * 8 = 40.
 * The colour is set on the pressable, as the icon is given none.
 */
export const FocusCloseIconButton = ({ onTap, accessibilityLabel, size = 24 }: FocusCloseIconButtonProps) => (
  <Pressable
    testID="sheet_close"
    accessibilityRole="button"
    accessibilityLabel={accessibilityLabel}
    hitSlop={8}
    onPress={onTap}
    pressedStyle={{ opacity: 0.5 }}
    style={{ width: 'fit-content', color: useColorTheme().closeIcon }}
  >
    <Icon name="close" size={size} />
  </Pressable>
)

interface CriteriaMode {
  /** Whether something must match all that is chosen in the category, or any of it. */
  matchAll: boolean
  modeHeader: string
  matchAllLabel: string
  matchAnyLabel: string
}

/**
 * `matchAll` is left out of the base and declared anew below, because here it may be missing.
 */
export interface FocusSectionTitleProps extends Omit<CriteriaMode, 'matchAll'> {
  automationId?: string
  title: string
  expanded: boolean
  /** Categories without a mode have neither of these two. */
  matchAll?: boolean
  onCriteriaModeChanged?: (matchAll: boolean) => void
}

/** The title of a category, whose values are seen below it while it is expanded. */
export function FocusSectionTitle({
  automationId,
  title,
  expanded,
  matchAll,
  onCriteriaModeChanged,
  ...mode
}: FocusSectionTitleProps) {
  // What is left in `mode` are the three labels, which go on to the mode button as they are.
  const { mutedInk } = useColorTheme()
  // The mode is compared with undefined since `false` is a real mode, matching any, and must still
  // show its button. A mode without a callback shows none. The automatic start margin pushes the
  // arrow to the far end, whether or not the mode button stands before it.
  return (
    <View testID={automationId} style={row}>
      <Text style={[useTextTheme().focusSectionTitleText, { flexShrink: 1, marginEnd: 16 }]}>{title}</Text>
      {matchAll !== undefined && onCriteriaModeChanged && (
        <CriteriaModeIconButton
          {...mode}
          matchAll={matchAll}
          automationId={derivedAutomationId(automationId, 'criteria_mode')}
          onChanged={onCriteriaModeChanged}
        />
      )}
      <Icon
        name={expanded ? 'collapse' : 'expand'}
        size={32}
        style={{ color: mutedInk, marginStart: 'auto' }}
      />
    </View>
  )
}

/**
 * Used for the mode button and for the menu options, so that the sign in the title is the same as
 * the one that was chosen. `true` loads `focus_and.svg`, `false` loads `focus_or.svg`.
 */
const criteriaIcon = (matchAll: boolean) => (
  <Svg source={`${images}/focus_${matchAll ? 'and' : 'or'}.svg`} style={{ width: 20, height: 20 }} />
)

interface CriteriaModeIconButtonProps extends CriteriaMode {
  automationId: string | undefined
  onChanged: (matchAll: boolean) => void
}

function CriteriaModeIconButton({ automationId, onChanged, ...mode }: CriteriaModeIconButtonProps) {
  // This context must be the one whose `ref` is on the pressable below, because the menu is placed
  // by its box.
  const context = useViewContext()
  const { matchAll, modeHeader, matchAllLabel, matchAnyLabel } = mode
  const choose = async () => {
    const chosen = await showFocusCriteriaModePopup(context, mode)
    // A plain truth test would drop the choice of any, which is `false`. Choosing the mode that is
    // already in force calls `onChanged` too, with the same value.
    if (chosen !== undefined) onChanged(chosen)
  }
  // The handler does not wait for the menu; the promise is handed to `unawaited` together with a
  // name for it. The value for screen readers says in words which mode the icon stands for.
  return (
    <Pressable
      ref={context.ref}
      testID={automationId}
      accessibilityRole="button"
      accessibilityLabel={modeHeader}
      accessibilityValue={{ text: matchAll ? matchAllLabel : matchAnyLabel }}
      hitSlop={12}
      onPress={() => unawaited(choose(), 'The mode of a focus category')}
      style={{ color: useColorTheme().focusAccent }}
    >
      {criteriaIcon(matchAll)}
    </Pressable>
  )
}

/**
 * Must be kept in step with the menu: its rows of 36, 44 and 44 and its padding of 11 above and
 * below come to 146, which fits into 150. The place is worked out from this number before the menu
 * is drawn.
 */
const popupHeight = 150
const popupDistance = 4

/** Below the view of `context`, or above it where there is too little room. */
async function placeOfPopup(context: ViewContext): Promise<Rect | undefined> {
  const box = await context.rect()
  if (!box) return undefined
  // Where no screen can be read the height counts as 0, so the test for room below fails and the
  // menu goes above.
  const { height = 0 } = context.read(screenKey)?.window.value ?? {}
  const bottom = box.y + box.height
  // The menu needs 154 below the view. In a window 800 high, a view that ends at 640 leaves 160,
  // and the menu starts at 644. One that goes from 680 to 700 leaves 100, so the menu starts at
  // 680 - 154 = 526.
  const isBelow = height - bottom >= popupHeight + popupDistance
  return { ...box, y: isBelow ? bottom + popupDistance : box.y - popupHeight - popupDistance }
}

/** Asks whether all or any must match. Settles with none where nothing is chosen. */
async function showFocusCriteriaModePopup(
  context: ViewContext,
  mode: CriteriaMode,
): Promise<boolean | undefined> {
  // The view is measured anew for each menu, as it may have moved with the sheet. Without a box no
  // menu opens, and the caller sees the same as when nothing was chosen.
  const at = await placeOfPopup(context)
  if (!at) return undefined
  return showMenu<boolean>(context, frame => <CriteriaModes frame={frame} mode={mode} />, {
    at,
    label: mode.modeHeader,
  })
}

function CriteriaModes({ frame, mode }: { frame: MenuFrame<boolean>; mode: CriteriaMode }) {
  const { matchAll, modeHeader, matchAllLabel, matchAnyLabel } = mode
  const { colorTheme, textTheme } = useMainTheme()
  const { focusMenuHeaderText, focusMenuSelectedText, focusMenuText } = textTheme
  // `value` is what the menu settles with, so it must be the mode itself and not a position in the
  // list.
  const option = (value: boolean, label: string): MenuEntry<boolean> => {
    // Compares two booleans, so exactly one of the two options is marked as selected.
    const isSelected = value === matchAll
    const text = isSelected ? focusMenuSelectedText : focusMenuText
    return {
      value,
      height: 44,
      style: [
        row,
        {
          justifyContent: 'flex-start',
          gap: 12,
          color: isSelected ? colorTheme.focusAccent : colorTheme.mutedInk,
        },
      ],
      view: (
        <>
          {criteriaIcon(value)}
          <Text style={[text, { flexShrink: 1 }]}>{label}</Text>
        </>
      ),
    }
  }
  // A title that stands among the entries but is not active. Its value is the mode in force, since
  // it stands for no choice of its own.
  const header: MenuEntry<boolean> = {
    value: matchAll,
    isActive: false,
    height: 36,
    view: <Text style={focusMenuHeaderText}>{modeHeader}</Text>,
  }
  return (
    <Menu
      frame={frame}
      entries={[header, option(true, matchAllLabel), option(false, matchAnyLabel)]}
      style={{
        width: 160,
        paddingVertical: 11,
        borderRadius: 8,
        backgroundColor: colorTheme.menuSurface,
        boxShadow: `0 2px 8px ${colorTheme.menuShadow}`,
      }}
    />
  )
}

/** Between a list that scrolls and what stays below it, or above it. The shadow lies on the list. */
export function FocusDividerWithShadow({ shadowAbove }: { shadowAbove: boolean }) {
  // The line takes a height of 1; the shadow is positioned absolutely and takes none. With
  // `shadowAbove` it is set off by 1 from the bottom, so it ends at the top of the line and fades
  // upwards over 8. Otherwise it starts right below the line and fades downwards. Offset and
  // gradient must change together, or the dark end would lie away from the line.
  const { hairline, shadow } = useColorTheme()
  return (
    <View style={{ height: 1, backgroundColor: hairline }}>
      <View
        pointerEvents="none"
        style={[
          { position: 'absolute', start: 0, end: 0, height: 8 },
          shadowAbove ? { bottom: 1 } : { top: 1 },
          {
            backgroundImage: `linear-gradient(to ${shadowAbove ? 'top' : 'bottom'}, ${shadow}, transparent)`,
          },
        ]}
      />
    </View>
  )
}
