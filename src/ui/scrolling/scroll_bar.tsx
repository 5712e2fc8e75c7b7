/*
 * Draws the thumb of a long list's scroll bar and, while it is dragged, a label for the place that
 * is reached. Items report their labels to the cubit they inherit as they come to lie at the
 * probe; the scroll bar follows the cubit it is given, and hands the label on to be resolved and
 * drawn. A label may be a promise, so what is drawn can lag behind what was reported last.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { unawaited } from '#common/failures.ts'
import { phone } from '#platform/phone.ts'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { BodyText, SerifHeadingText } from '#src/design_system/controls/texts/styled_text.tsx'
import { withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useTheme, useThemeColor, useThemeMotion } from '#src/design_system/themes/theme.tsx'
import { Logger } from '#src/logging/logger.ts'
import { coreKey } from '#src/ui/core_scope.tsx'
import { UriImage } from '#src/ui/pictures/uri_image.tsx'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { inheritedKey, useInherited } from '#toolkit/tree/inherited.tsx'
import { View } from '#toolkit/views/basic.ts'
import { ScrollBar } from '#toolkit/views/scroll_bar.tsx'
import type { ScrollHandle } from '#toolkit/views/scroll_handle.ts'
import { ScrollPlace } from '#toolkit/views/scroll_place.tsx'
import {
  type ScrollLabel,
  type ScrollLabelCubit,
  type ScrollLabelInfo,
  scrollLabelKey,
} from './scroll_label.ts'

/** How much at the foot of the screen the scroll bars keep clear, for what stands there. */
export const standardScrollBarMarginKey = inheritedKey<number>('scroll bar margin')

export interface StandardScrollbarProps {
  /** Of the scroll view in it. */
  controller: ScrollHandle
  /**
   * Has to be the cubit that the items inherit under `scrollLabelKey`. It isn't provided to them
   * here, so with two different ones the thumb would never hear of their reports.
   */
  labels: ScrollLabelCubit
  isAlwaysVisible?: boolean | undefined
  children: ReactNode
}

const thumbHeight = 60

/** A thumb for long lists. While it is dragged, it says what is in the middle of the screen. */
export function StandardScrollbar({ controller, labels, isAlwaysVisible, children }: StandardScrollbarProps) {
  const { label } = useStateOf(labels)
  const bottomMargin = useInherited(standardScrollBarMarginKey)
  return (
    <ScrollBar
      handle={controller}
      isAlwaysVisible={isAlwaysVisible}
      bottomMargin={bottomMargin}
      renderThumb={isDragged => {
        // Items report during any scrolling, but the label is shown only during a drag. Its view
        // has a fixed key, so from one label to the next `ThumbLabel` stays mounted and can
        // compare the new text with the last.
        const shown = isDragged ? label : undefined
        return (
          <View style={{ flexDirection: 'row', alignItems: 'center' }}>
            <CrossFadeSwitcher rate="fast" alignment="centerEnd">
              {shown && (
                <View key="label" testID="label" style={{ paddingEnd: 23 }}>
                  <ThumbLabel label={shown} />
                </View>
              )}
            </CrossFadeSwitcher>
            <Thumb isMarked={shown !== undefined} />
          </View>
        )
      }}
    >
      {children}
    </ScrollBar>
  )
}

function Thumb({ isMarked }: { isMarked: boolean }) {
  const motion = useThemeMotion('generalWidgetStateTransition')
  const marked = useThemeColor(colorIds.action)
  const plain = useThemeColor(colorIds.title) ?? '#808080'
  // Only a dark theme gets 0.3; a light one, or none at all, gets 0.1.
  const opacity = useTheme()?.brightnessBias === 'dark' ? 0.3 : 0.1
  // If the theme has no action colour, a marked thumb falls back to the faint plain one.
  const backgroundColor = (isMarked && marked) || withOpacity(plain, opacity)
  return (
    <View testID="scroll_thumb" style={{ paddingStart: 12 }}>
      <View motion={motion} style={{ width: 6, height: thumbHeight, borderRadius: 3, backgroundColor }} />
    </View>
  )
}

const logger = Logger.named('_ThumbLabelState')

/** The newest label that is known. */
function useLatest(label: ScrollLabel): ScrollLabelInfo | undefined {
  const [info, setInfo] = useState<ScrollLabelInfo>()
  // A ref, so that the callback below compares with the text that came last and not with that of
  // an older render. It starts out undefined, so the first label to arrive clicks too.
  const text = useRef<string>(undefined)
  useEffect(() => {
    // Belongs to one run of the effect. If the promise of one item is still pending when the next
    // item's label comes in, the cleanup turns this off and the late answer is dropped instead of
    // replacing the newer label.
    let isThere = true
    // A label that is already known also arrives a moment later, through the promise, so the first
    // render has none. While a later one is pending, or if it fails, the previous one stays.
    Promise.resolve(label).then(
      next => {
        if (!isThere) return
        // Clicks when the text changes, not for each item: going from "A" to another "A" is
        // silent, from "A" to "B" clicks. The info is set either way, since the card may differ
        // under the same text.
        if (text.current !== next.text) unawaited(phone.haptics.selectionClick(), 'a click of the scroll bar')
        text.current = next.text
        setInfo(next)
      },
      error => logger.info(`_ThumbLabelState: Error setting label future completion handler: ${error}`),
    )
    return () => {
      isThere = false
    }
  }, [label])
  return info
}

/**
 * The views are keyed by the text, so the switcher sees a new child when the text changes, while
 * items that share a text keep the same one.
 */
function ThumbLabel({ label }: { label: ScrollLabel }) {
  const info = useLatest(label)
  const bubble = useThemeColor(colorIds.action)
  const card = useThemeColor(colorIds.accentPressed)
  const core = useInherited(coreKey)
  // Before the first label is known the text is empty and the round form is drawn. It has its
  // coloured background even then; only a known label with an empty text goes without.
  const { text = '' } = info ?? {}
  const circle = { width: 50, height: 50, borderRadius: 25, overflow: 'hidden' } as const
  return (
    <CrossFadeSwitcher rate="fast" alignment="centerEnd">
      {info?.card ? (
        <View
          key={text}
          style={{
            maxWidth: 240,
            padding: 16,
            borderRadius: 8,
            backgroundColor: card,
            flexDirection: 'row',
            gap: 8,
          }}
        >
          <CardTexts info={info} />
          {core && info.card.image && (
            <UriImage
              core={core}
              uri={info.card.image}
              aspectRatio="1by1"
              errorContent={null}
              style={{ width: 24, height: 24, borderRadius: 2, overflow: 'hidden' }}
            />
          )}
        </View>
      ) : (
        <View
          key={text}
          style={[
            circle,
            { alignItems: 'center', justifyContent: 'center' },
            info?.text !== '' && { backgroundColor: bubble },
          ]}
        >
          <RoundText info={info} />
        </View>
      )}
    </CrossFadeSwitcher>
  )
}

/**
 * The same font size leads to differently numbered styles: a medium year of type "body" gets
 * `bodyText2`, a medium letter in serif gets `heading3`.
 */
const headings = { small: 'heading2', medium: 'heading3', large: 'heading4' } as const
const bodies = { small: 'bodyText1', medium: 'bodyText2', large: 'bodyText3' } as const

/**
 * Anything but "body" is set as a serif heading, also the empty text that stands in until a label
 * is known.
 */
function RoundText({ info }: { info: ScrollLabelInfo | undefined }) {
  const { text = '', fontSize = 'medium', fontType } = info ?? {}
  const look = { colorId: colorIds.white, wrapText: false, children: text }
  if (fontType === 'body') return <BodyText {...look} bodyTextType={bodies[fontSize]} />
  return <SerifHeadingText {...look} headingType={headings[fontSize]} />
}

const CardTexts = ({ info: { text, card } }: { info: ScrollLabelInfo }) => (
  <View style={{ flexShrink: 1, gap: 2 }}>
    <BodyText bodyTextType="bodyText3" highlightValue wrapText={false} colorId={colorIds.white}>
      {text}
    </BodyText>
    {card?.subtitle !== undefined && (
      <BodyText bodyTextType="bodyText3" wrapText={false} colorId={colorIds.scrollLabelSubtitle}>
        {card.subtitle}
      </BodyText>
    )}
  </View>
)

/**
 * Kept outside the component so that the default probe is the same object at every render.
 */
const middle = { x: 0.5, y: 0.5 }

/** An item of a list that can say where one is there. Without a label, it takes that of the item before it away. */
export function ScrollLabelCubitReportWidget({
  label,
  within,
  probe = middle,
  children,
}: {
  label: ScrollLabel | undefined
  /** The scroller that counts; the nearest one unless told otherwise. */
  within?: ScrollHandle
  /** It counts while it lies there, in parts of the scroller's window; in the middle unless told otherwise. */
  probe?: { x: number; y: number }
  children?: ReactNode
}) {
  // Where no cubit is provided, reports go nowhere and the item is merely laid out.
  const labels = useInherited(scrollLabelKey)
  const report = () => (label ? labels?.updateLabel(label) : labels?.clearLabel())
  return (
    <ScrollPlace {...(within && { within })} probe={probe} onProbe={report}>
      {children}
    </ScrollPlace>
  )
}
