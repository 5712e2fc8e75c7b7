/*
 * Draws a settings card whose look comes from the theme's spec for its type and whose colours
 * follow its activation state. SettingsCard lays out the tappable box, an optional background, the
 * content and the arrow, and leaves title and subtitle to Texts, which looks up the same spec for
 * its line limits. Both hand changes to theme motions, so a new state or text is not shown
 * abruptly.
 */
import type { ReactNode } from 'react'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useThemeMotion, useThemeSpec } from '#src/design_system/themes/theme.tsx'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { fill } from '#toolkit/views/style.ts'
import { derivedAutomationId } from '../automation_id.tsx'
import { AnimatedContentSwapper } from '../content_swapper.tsx'
import { InteractionScaler } from '../interaction_scaler.tsx'
import { stateFlagsOf, type WidgetActivationState } from '../interaction_state.ts'
import { BodyText, SerifHeadingText } from '../texts/styled_text.tsx'

interface CardProps {
  title: string
  subtitle?: string
  onTap?: () => void
  /** Whether what it stands for is switched on. */
  activationState?: WidgetActivationState
  /** Below the texts; a change of it takes its time. */
  titleBottomPadding?: number
  /** Spreads what is in it over the whole height that there is. */
  fillsHeight?: boolean
  /**
   * Also the stem of the ids of the texts: "dsp" gives "dsp_title" and "dsp_subtitle".
   */
  automationId?: string
}

export interface BasicSettingsCardProps extends CardProps {
  type: 'basic'
}

export interface SquareSettingsCardProps extends CardProps {
  type: 'square'
  /** Makes it as high as it is wide. */
  keepsSquareAspect?: boolean
  /** Below the texts. */
  content?: ReactNode
  /**
   * Fills the whole card behind the texts and content, outside their padding, and is cut by the
   * rounded corners.
   */
  background?: ReactNode
}

/**
 * Told apart by `type`, which also picks the style from the theme, so a new kind needs an entry in
 * styleIds.settingsCard as well.
 */
export type SettingsCardProps = BasicSettingsCardProps | SquareSettingsCardProps

/** Leads to a setting: a wide row with an arrow, or a square with more in it than texts. */
export function SettingsCard(props: SettingsCardProps) {
  const { type, onTap, activationState = 'deactivated', automationId } = props
  // May be undefined, so each use below is guarded: the card is then drawn without the spec's
  // colours, padding and arrow.
  const spec = useThemeSpec('settingsCard', styleIds.settingsCard[type])
  const motion = useThemeMotion('generalWidgetStateTransition')
  const states = stateFlagsOf({ activationState })
  // Narrows the props once. On a basic card it is undefined, so content and background read as
  // nothing and the layout becomes a row.
  const square = props.type === 'square' ? props : undefined
  // The spoken label joins what there is of the texts, such as "Crossfeed, On", or "Crossfeed"
  // alone when the subtitle is missing or empty. The background comes before the padded box, so
  // that it lies beneath it.
  return (
    <InteractionScaler
      onTap={onTap}
      automationId={automationId}
      // Without the switch that may be in it.
      accessibilityLabel={[props.title, props.subtitle].filter(Boolean).join(', ')}
      style={props.fillsHeight && { flexGrow: 1 }}
    >
      <View
        motion={motion}
        style={[
          {
            flexGrow: 1,
            minHeight: spec?.minimumHeight,
            overflow: 'hidden',
            borderRadius: spec?.cornerRadius,
            backgroundColor: spec?.backgroundColor(states),
          },
          square?.keepsSquareAspect && { aspectRatio: 1 },
        ]}
      >
        {square?.background && <View style={fill}>{square.background}</View>}
        <View
          style={[
            { flexGrow: 1, flexDirection: square ? 'column' : 'row', justifyContent: 'space-between' },
            !square && { alignItems: 'center' },
            spec?.contentPadding,
          ]}
        >
          <Texts {...props} />
          {square?.content}
          {spec?.showsIcon && (
            <Icon name="forward" motion={motion} style={{ color: spec.iconColor(states), flexShrink: 0 }} />
          )}
        </View>
      </View>
    </InteractionScaler>
  )
}

/**
 * Each text has itself as its key, so a changed text is a new element that the swapper can
 * exchange for the old one; without the key it would be altered in place. An empty subtitle still
 * gets its line, only undefined leaves it out. On a basic card the texts take the spare width,
 * which pushes the arrow to the end.
 */
function Texts({ type, title, subtitle, titleBottomPadding = 0, automationId }: SettingsCardProps) {
  const spec = useThemeSpec('settingsCard', styleIds.settingsCard[type])
  return (
    <View
      motion={useThemeMotion('generalWidgetSwap')}
      style={[{ paddingBottom: titleBottomPadding }, type === 'basic' && { flex: 1 }]}
    >
      <AnimatedContentSwapper alignment="fill">
        <SerifHeadingText
          key={title}
          headingType="heading4"
          colorId={colorIds.title}
          maxTextLines={spec?.titleMaxLines}
          shrinkToFit
          wordsMustFit
          minimumFontSize={16}
          automationId={derivedAutomationId(automationId, 'title')}
        >
          {title}
        </SerifHeadingText>
      </AnimatedContentSwapper>
      {subtitle !== undefined && (
        <AnimatedContentSwapper alignment="centerStart" style={text}>
          <BodyText
            key={subtitle}
            bodyTextType="bodyText2"
            colorId={colorIds.tertiaryText}
            maxTextLines={spec?.subtitleMaxLines}
            automationId={derivedAutomationId(automationId, 'subtitle')}
          >
            {subtitle}
          </BodyText>
        </AnimatedContentSwapper>
      )}
    </View>
  )
}

/**
 * Keeps a long subtitle within the width of the column, while a short one may be narrower.
 */
const text = { maxWidth: '100%' } as const
