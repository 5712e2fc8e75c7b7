/*
 * Lets a developer set or clear the override of one bit, with a menu where the choices are known
 * and a text field elsewhere. Both controls read the override through a new BitOverrideView at
 * each render and write through Bits; the event "bits.updated" has them render again, also after
 * changes made elsewhere. They differ in how a failed write is told: the menu has no room for it
 * and logs, the field shows the message below itself.
 */
import { useEffect, useState } from 'react'
import type { Bit } from '#src/bits/bit.ts'
import { BitOverrideView } from '#src/bits/bit_override_view.ts'
import { Bits } from '#src/bits/bits.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import type { ControlProps } from '#src/design_system/controls/control_props.ts'
import { TarnTextField } from '#src/design_system/controls/inputs/tarn_text_field.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { Logger, levels, stackOf } from '#src/logging/logger.ts'
import { isLoggingBitName } from '#src/logging/logging_category.ts'
import { useLastBusEvent } from '#src/ui/layout/following.ts'
import { View } from '#toolkit/views/basic.ts'
import { TextController } from '#toolkit/views/text_input.tsx'
import { monospaced } from '../read_out.tsx'
import { bitValueText, detectedBitValue, parseOverride } from './override_text.ts'

const logger = Logger.named('BitOverrideControl')
export const levelNames: readonly string[] = Object.values(levels).map(({ name }) => name)

/** For writes that no field can tell about. */
export function reportOverrideWriteFailure(write: Promise<void>): void {
  // Callers do not wait for the write, so without this catch a failure would be an unhandled
  // rejection.
  write.catch(error => logger.severe('bit override write failed', error, stackOf(error)))
}

interface BitProps extends Pick<ControlProps, 'style'> {
  bit: Bit
}

/** Puts a developer's value over that of the service, in whatever way suits the bit. */
export function BitOverrideControl(props: BitProps) {
  // Comes first, so a bit with a boolean value gets true and false even if its name is one of
  // logging.
  if (typeof detectedBitValue(props.bit) === 'boolean')
    return <DropdownOverrideControl {...props} options={[true, false]} />
  if (isLoggingBitName(props.bit.name)) return <DropdownOverrideControl {...props} options={levelNames} />
  return <FreeformOverrideControl {...props} />
}

export type OverrideOption = boolean | string
/**
 * Serves as the identifier of the menu entry that clears. No option may have this text, or
 * choosing the entry would set that option instead.
 */
const none = 'none'

export function DropdownOverrideControl({
  bit,
  options,
  style,
}: BitProps & { options: readonly OverrideOption[] }) {
  useLastBusEvent('bits.updated')
  const { overrideValue } = new BitOverrideView(bit)
  // Case is ignored, so an override typed as "true" or in other capitals still marks its entry.
  const isSame = (option: OverrideOption) =>
    String(option).toUpperCase() === String(overrideValue).toUpperCase()
  // The option found may be false, which is why this and the lines below compare with undefined
  // instead of testing for truth.
  const chosen = overrideValue === undefined ? undefined : options.find(isSame)
  const choose = (identifier: string) => {
    // Leads from the menu text back to the typed option: "true" becomes the boolean true, a level
    // name stays text, and "none" finds nothing and so clears the override.
    const option = options.find(option => String(option) === identifier)
    reportOverrideWriteFailure(
      option === undefined ? Bits.clearOverride(bit.name) : Bits.setOverride(bit.name, option),
    )
    // Returned at once, before the write is done.
    return identifier
  }
  return (
    <PrimaryPopUpMenuButton
      menuItems={[none, ...options.map(String)].map(title => ({ identifier: title, title }))}
      selectedItemIdentifier={chosen === undefined ? none : String(chosen)}
      choiceHandler={choose}
      face={
        <BodyText
          bodyTextType="bodyText3"
          colorId={chosen === undefined ? colorIds.tertiaryText : colorIds.primaryText}
        >
          {String(chosen ?? none)}
        </BodyText>
      }
      accessibilityLabel={`${bit.name}: ${chosen ?? none}`}
      automationId="dev_panel_bit_override"
      style={style}
    />
  )
}

export function FreeformOverrideControl({ bit, style }: BitProps) {
  useLastBusEvent('bits.updated')
  const { hasOverride, overrideValue } = new BitOverrideView(bit)
  // Made once and kept over renders, so a new render does not overwrite what is being typed. The
  // override only fills in the text at the start.
  const [controller] = useState(() => new TextController(bitValueText(overrideValue)))
  const [error, setError] = useState<string>()
  // One that was taken back, here or elsewhere, is not left standing in the field.
  useEffect(() => {
    // While there is an override, the text stays as typed. The effect acts when the override goes
    // away, for instance through "Reset all".
    if (hasOverride) return
    controller.clear()
    setError(undefined)
  }, [hasOverride, controller])
  // Takes a function rather than a promise, so that Promise.try also catches what is thrown before
  // any promise exists, such as a refusal by parseOverride. The old message goes first, so it does
  // not outlast a successful write.
  const write = (start: () => Promise<void>) => {
    setError(undefined)
    Promise.try(start).catch(error => setError(String(error?.message ?? error)))
  }
  // Empties the field itself too: with no override to begin with, hasOverride does not change and
  // the effect above does not run. If clearing fails, the text stays, with the message below it.
  const clear = () =>
    write(async () => {
      await Bits.clearOverride(bit.name)
      controller.clear()
    })
  const apply = () => {
    const text = controller.text.trim()
    // The text is parsed before setOverride is called, so refused text leaves the old override in
    // place: "seven" over an int shows the message and changes nothing. Blank text clears the
    // override.
    if (text) write(() => Bits.setOverride(bit.name, parseOverride(text, detectedBitValue(bit))))
    else clear()
  }
  return (
    <View style={style}>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 4 }}>
        <TarnTextField
          editingController={controller}
          hintText={none}
          accessibilityLabel={bit.name}
          automationId="dev_panel_bit_override"
          autoCorrect={false}
          textStyle={{ ...monospaced, fontSize: 13 }}
          fixedHeight={false}
          onSubmitted={apply}
          style={{ flex: 1 }}
        />
        <InteractiveIcon icon="check" size={18} accessibilityLabel="Apply override" onTap={apply} />
        <InteractiveIcon icon="close" size={18} accessibilityLabel="Clear override" onTap={clear} />
      </View>
      {error && (
        <BodyText bodyTextType="bodyText3" colorId={colorIds.alert}>
          {error}
        </BodyText>
      )}
    </View>
  )
}
