import { type ReactNode, useState } from 'react'
import { TransparentButton } from '#src/design_system/controls/buttons/buttons.tsx'
import {
  BodyText,
  SerifHeadingText,
  type SerifHeadingTextProps,
} from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useS } from '#src/l10n/localizations.tsx'
import { BackgroundAccent } from '#src/ui/backgrounds/background_accent.tsx'
import { HomeBackgroundAccentContentGenerator } from '#src/ui/backgrounds/home_background_accent.tsx'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { View } from '#toolkit/views/basic.ts'
import { Measured } from '#toolkit/views/measured.tsx'
import type { StyleProp } from '#toolkit/views/style.ts'
import { TouchTarget } from '#toolkit/views/touch_area.ts'

interface WrapperProps {
  style?: StyleProp
  children?: ReactNode
}

const centred = { width: '100%', alignSelf: 'center' } as const

/** On wide screens a column in the middle that is as wide as people like to read. */
export function TabletContentColumn({ style, children }: WrapperProps) {
  const { isWideScreen } = useAppUiConfiguration()
  return (
    <View testID="tablet_content_column" style={[centred, isWideScreen && { maxWidth: 640 }, style]}>
      {children}
    </View>
  )
}

/** Longer texts: on wide screens no line is longer than people like to read. */
export function TabletProseWidth({ style, children }: WrapperProps) {
  const { isWideScreen } = useAppUiConfiguration()
  return <View style={[isWideScreen && { maxWidth: 800 }, style]}>{children}</View>
}

/** On wide screens, what is behind the home page is behind this one too. */
export function TabletPageBackgroundAccent({ children }: { children?: ReactNode }) {
  const { isWideScreen } = useAppUiConfiguration()
  const [accent] = useState(() => new HomeBackgroundAccentContentGenerator())
  return (
    <View style={{ flex: 1 }}>
      {isWideScreen && <BackgroundAccent generator={accent} />}
      {children}
    </View>
  )
}

/** On wide screens small controls are easier to hit. */
export function TabletTouchTarget({ children }: { children?: ReactNode }) {
  return useAppUiConfiguration().isWideScreen ? <TouchTarget>{children}</TouchTarget> : children
}

const texts = { flexShrink: 1, alignItems: 'flex-start', gap: 14 } as const
const neededBeside = 320

/** What a page is about: a square picture, and texts beside it where there is room for them. */
export function TabletHero({
  image,
  imageSize,
  children,
}: {
  image: ReactNode
  imageSize: number
  children?: ReactNode
}) {
  return (
    <Measured>
      {({ width }) => {
        const isBeside = width >= imageSize + 40 + neededBeside
        return (
          <View
            style={{
              flexDirection: isBeside ? 'row' : 'column',
              alignItems: isBeside ? 'flex-end' : 'flex-start',
              gap: 40,
            }}
          >
            <View style={{ width: imageSize, height: imageSize }}>{image}</View>
            <View style={[texts, isBeside && { flex: 1 }]}>{children}</View>
          </View>
        )
      }}
    </Measured>
  )
}

/** The name of what the page is about, beside its picture: long words become smaller. */
export const TabletHeroTitle = (
  props: Pick<SerifHeadingTextProps, 'headingType' | 'automationId' | 'children'>,
) => (
  <SerifHeadingText
    {...props}
    maxTextLines={3}
    shrinkToFit
    wordsMustFit
    overflowType="ellipsis"
    style={{ alignSelf: 'stretch' }}
  />
)

/** A fact in the column beside a page's list. */
export const TabletAsideRow = ({ label, children }: { label: string; children?: ReactNode }) => (
  <View style={{ flexDirection: 'row', alignItems: 'flex-start' }}>
    <BodyText bodyTextType="bodyText2" colorId={colorIds.tertiaryText} style={{ width: 100 }}>
      {label}
    </BodyText>
    <View style={{ flex: 1, alignItems: 'flex-start' }}>{children}</View>
  </View>
)

/** A page's list with something beside it, or below it where that has no room. It stands in the page's scroll view. */
export function TabletAsideSliver({
  main,
  aside,
  asideWidth,
}: {
  main: ReactNode
  aside: ReactNode
  asideWidth: number
}) {
  const { pageMargin } = useAppUiConfiguration()
  return (
    <Measured>
      {({ width }) => {
        const isBeside = width >= 900
        return (
          <View
            style={{
              flexDirection: isBeside ? 'row' : 'column',
              alignItems: isBeside ? 'flex-start' : 'stretch',
              paddingHorizontal: pageMargin,
              gap: isBeside ? 48 : 40,
            }}
          >
            <View style={isBeside && { flex: 1 }}>{main}</View>
            <View style={isBeside && { width: asideWidth }}>{aside}</View>
          </View>
        )
      }}
    </Measured>
  )
}

export interface TabletTextExcerptProps {
  /** The text, in at most so many lines. */
  textBuilder: (maxTextLines: number) => ReactNode
  onShowMore: () => void
  showMoreAutomationId: string
}

/** The beginning of a text, and a way to the rest where there is any. */
export function TabletTextExcerpt({ textBuilder, onShowMore, showMoreAutomationId }: TabletTextExcerptProps) {
  const s = useS()
  const [isTruncated, setIsTruncated] = useState(false)
  return (
    <View style={{ alignItems: 'flex-start', gap: 14 }}>
      <View onOverflow={setIsTruncated}>{textBuilder(4)}</View>
      {isTruncated && (
        <TransparentButton sizeCategory="small" automationId={showMoreAutomationId} onTap={onShowMore}>
          {s.showMore}
        </TransparentButton>
      )}
    </View>
  )
}
