/*
 * Draws pressable cards that set a picture beside texts in one of three arrangements. Each
 * exported card fixes a theme look, the picture's place and its own text lines, then hands the
 * rest of its props to a shared base. The base looks up the measures and colours for that look,
 * lets the caller's values go before the theme's, and reports presses through the view context. No
 * card keeps state, so what is shown follows from the props and the theme.
 */
import type { ReactNode } from 'react'
import { reported } from '#src/design_system/log_points/ui_log_point.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { asGradient } from '#src/design_system/themes/gradient.ts'
import { noFlags } from '#src/design_system/themes/state_property.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { useTheme } from '#src/design_system/themes/theme.tsx'
import type { Insets, Outline } from '#src/design_system/themes/theme_specs.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { Pressable, View } from '#toolkit/views/basic.ts'
import type { TappableProps } from '../control_props.ts'
import { InteractionScaler } from '../interaction_scaler.tsx'
import { interactionMotions, looksOf } from '../interaction_state.ts'
import { BodyText, SerifHeadingText } from '../texts/styled_text.tsx'

export interface AttributionCardProps extends Omit<TappableProps, 'style'> {
  /** Fills the place that it is given. */
  image: ReactNode
  /** In place of the theme's. */
  shape?: Outline
  /**
   * One number for both sides: 80 gives a box of 80 by 80 even if the theme says 120 by 90.
   */
  imageSize?: number
  /** As wide as there is room, whatever the theme says. */
  fillsWidth?: boolean
  /**
   * Goes round whichever part comes first in the row: the picture when it is 'first', the texts
   * when it is 'last'. With 'none' it has no effect.
   */
  leadingSectionPadding?: Insets
  /**
   * Goes round the texts, unless the picture is 'last': then it goes round the picture.
   */
  trailingSectionPadding?: Insets
}

interface BaseCardProps extends AttributionCardProps {
  /**
   * A key of the theme's attribution card styles, so a new look needs an entry there first.
   */
  look: keyof typeof styleIds.attributionCard
  heading?: ReactNode
  /** Takes the room that the picture leaves. */
  texts: ReactNode
  /**
   * With 'none' the image is not rendered, though the props still ask for one.
   */
  picture: 'first' | 'last' | 'none'
}

/** A picture with a few lines of text. */
function BaseAttributionCard({ look, image, heading, texts, picture, ...props }: BaseCardProps) {
  const context = useViewContext()
  const theme = useTheme()
  // Without a theme there is no spec either, hence the optional reads below: the card still shows
  // its texts, but without themed sizes and paddings.
  const spec = theme?.themeSpecWithIdentifier('attributionCard', styleIds.attributionCard[look])
  const container = spec?.backgroundContainer
  // These looks are spread onto the Pressable, whose own style prop then replaces the spread one.
  // That is why looks.style is named again there, last, so that its background colour wins.
  const looks = looksOf(states => ({ backgroundColor: spec?.backgroundColor(states) }), noFlags)
  // The empty object keeps the destructuring from throwing when there is no spec.
  const { width, height, shape, margin } = spec?.card ?? {}
  const size = props.imageSize
  // The overflow is hidden so that the picture is cut to the theme's image shape. The test is ??,
  // so an imageSize of 0 counts as given.
  const pictureBox = picture !== 'none' && (
    <View
      style={[
        { width: size ?? spec?.imageWidth, height: size ?? spec?.imageHeight, overflow: 'hidden' },
        spec?.imageShape,
      ]}
    >
      {image}
    </View>
  )
  const [leadingPadding, trailingPadding] = [
    props.leadingSectionPadding ?? spec?.leadingPadding,
    props.trailingSectionPadding ?? spec?.trailingPadding,
  ]
  const isPictureLast = picture === 'last'
  // The scaler carries the outer size and margin, and the Pressable grows to fill it and clips to
  // the outline. With fillsWidth only the width is freed; the theme's height and margin stay.
  return (
    <InteractionScaler style={[{ width: props.fillsWidth ? 'auto' : width, height }, margin]}>
      <Pressable
        ref={context.ref}
        testID={props.automationId}
        accessibilityLabel={props.accessibilityLabel}
        onPress={reported(context, 'card', 'pressed', props.onTap)}
        onLongPress={() => props.onLongPress?.()}
        {...interactionMotions(theme)}
        {...looks}
        style={[{ flexGrow: 1, overflow: 'hidden' }, shape, props.shape, looks.style]}
      >
        <View
          style={[
            { flexGrow: 1, justifyContent: 'center', backgroundColor: container?.backgroundColor },
            container?.gradient && { backgroundImage: asGradient(container.gradient) },
            container?.shape,
            spec?.contentPadding,
          ]}
        >
          {heading}
          <View style={{ flexDirection: 'row', alignItems: isPictureLast ? 'flex-end' : 'center' }}>
            {picture === 'first' && <View style={leadingPadding}>{pictureBox}</View>}
            <View
              style={[
                { flex: 1 },
                isPictureLast ? [leadingPadding, { alignSelf: 'flex-start' }] : trailingPadding,
              ]}
            >
              {texts}
            </View>
            {isPictureLast && <View style={trailingPadding}>{pictureBox}</View>}
          </View>
        </View>
      </Pressable>
    </InteractionScaler>
  )
}

export interface AttributionLeadingTextCardProps extends Omit<AttributionCardProps, 'imageSize'> {
  headingText: string
  leadingText: string
  secondaryText: string
  /** Stands under the texts. */
  footer?: ReactNode
}

/** A new release, under the name of its artist. */
export function AttributionLeadingTextCard({
  headingText,
  leadingText,
  secondaryText,
  footer,
  ...props
}: AttributionLeadingTextCardProps) {
  // The look and the place of the picture come after the spread, so props can't change them. The
  // picture sits at the bottom of the row while the texts start at its top, and the footer belongs
  // to the text column, beside the picture rather than below it.
  return (
    <BaseAttributionCard
      {...props}
      look="leadingText"
      picture="last"
      heading={
        <View style={{ marginBottom: 12 }}>
          <SerifHeadingText headingType="heading5" maxTextLines={1} wrapText={false} overflowType="fade">
            {headingText}
          </SerifHeadingText>
        </View>
      }
      texts={
        <>
          <BodyText bodyTextType="bodyText1" maxTextLines={2} style={{ marginBottom: 13 }}>
            {leadingText}
          </BodyText>
          <BodyText bodyTextType="bodyText2">{secondaryText}</BodyText>
          {footer}
        </>
      }
    />
  )
}

export interface DescriptiveAttributionCardProps extends AttributionCardProps {
  titleText: string
  descriptionText?: string
}

/** An artist, and what there is to say about why. */
export function DescriptiveAttributionCard({
  titleText,
  descriptionText = '',
  ...props
}: DescriptiveAttributionCardProps) {
  return (
    <BaseAttributionCard
      {...props}
      look="association"
      picture="first"
      texts={
        <>
          <BodyText bodyTextType="bodyText2" highlightValue maxTextLines={2} style={{ marginBottom: 2 }}>
            {titleText}
          </BodyText>
          <BodyText bodyTextType="bodyText3" colorId={colorIds.secondaryText} maxTextLines={3}>
            {descriptionText}
          </BodyText>
        </>
      }
    />
  )
}

export interface CompositionCardProps extends AttributionCardProps {
  titleText: string
  /** False: nothing but its title. */
  useLeadingSection?: boolean
}

/**
 * Without its leading section the card keeps the same look, and its texts still get the trailing
 * padding.
 */
export const CompositionCard = ({ titleText, useLeadingSection = true, ...props }: CompositionCardProps) => (
  <BaseAttributionCard
    {...props}
    look="composition"
    picture={useLeadingSection ? 'first' : 'none'}
    texts={
      <BodyText bodyTextType="bodyText2" highlightValue maxTextLines={3}>
        {titleText}
      </BodyText>
    }
  />
)
