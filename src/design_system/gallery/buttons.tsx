import type { ComponentType } from 'react'
import type { ButtonProps } from '#src/design_system/controls/buttons.tsx'
import * as buttons from '#src/design_system/controls/buttons.tsx'
import type { WidgetSizeCategory } from '#src/design_system/controls/interaction_state.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { Section, useHeard, wrapped } from './section.tsx'
import { themedPage } from './themed_page.tsx'

const sizes: WidgetSizeCategory[] = ['large', 'standard', 'small']
const states = ['enabled', 'disabled'] as const

const { PrimaryButton, SecondaryButton, TransparentButton, ImperativeButton, WhiteTextButton } = buttons

function TextButtons() {
  const s = useS()
  const [heard, hear] = useHeard()
  const kinds: [ComponentType<ButtonProps>, string][] = [
    [PrimaryButton, s.save],
    [SecondaryButton, s.cancel],
    [TransparentButton, s.more],
    [ImperativeButton, s.delete],
    [WhiteTextButton, s.done],
  ]
  return (
    <>
      {heard}
      {kinds.map(([Kind, label]) => (
        <Section key={label} title={Kind.name}>
          {states.map(enabledState => (
            <View
              key={enabledState}
              style={[wrapped, Kind === WhiteTextButton && { backgroundColor: '#444' }]}
            >
              {sizes.map(sizeCategory => (
                <Kind
                  key={sizeCategory}
                  automationId={`${label}_${sizeCategory}_${enabledState}`}
                  sizeCategory={sizeCategory}
                  enabledState={enabledState}
                  pressHandler={() => hear(`${label} pressed`)}
                  longPressHandler={() => hear(`${label} held`)}
                >
                  {label}
                </Kind>
              ))}
            </View>
          ))}
        </Section>
      ))}
    </>
  )
}

function IconButtons() {
  const kinds = [
    buttons.PrimaryIconButton,
    buttons.PrimaryOutlinedIconButton,
    buttons.SecondaryIconButton,
    buttons.GreyOneBoxIconButton,
  ]
  return kinds.map(Kind => (
    <Section key={Kind.name} title={Kind.name}>
      {states.map(enabledState => (
        <View key={enabledState} style={wrapped}>
          {[...sizes, 'tiny' as const].map((sizeCategory, index) => (
            <Kind
              key={sizeCategory}
              accessibilityLabel="Shuffle"
              sizeCategory={sizeCategory}
              enabledState={enabledState}
            >
              <Icon code={61821} size={[28, 24, 18, 10][index]} />
            </Kind>
          ))}
        </View>
      ))}
    </Section>
  ))
}

export const buttonPages = [
  themedPage('buttons', () => <TextButtons />),
  themedPage('icon buttons', () => <IconButtons />),
]
