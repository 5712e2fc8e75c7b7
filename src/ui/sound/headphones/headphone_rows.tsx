/*
 * Draws the parts from which the choice of headphones is built: texts, pictures, tiles for makers,
 * and rows for models and presets. What they show comes in through props and taps go out through
 * callbacks, so nothing here touches the sound settings. Pictures of the repository share one
 * component, which falls back to an icon or a name and keeps the only local state, the address
 * that failed.
 */
import { type ReactNode, useState } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { PrimaryTextLink } from '#src/design_system/controls/buttons/text_links.tsx'
import { TarnImage } from '#src/design_system/controls/images.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, HeadingText, type TextOverflow } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { Equalizer, Product, Vendor } from '#src/records/sound/headphone_presets.ts'
import { servedImages } from '#src/ui/pictures/served_images.ts'
import { PrimaryBodyTextLink } from '#src/ui/toasts/body_text_links.tsx'
import { Image, type ImageProps, View } from '#toolkit/views/basic.ts'
import type { DspSettingsTextSize } from '../drawers/dsp_settings_drawer_parts.tsx'

/**
 * Only 'large' is told apart; whatever else the type allows gets the small layout.
 */
interface SizedProps {
  textSize: DspSettingsTextSize
}

// — Texts —

export interface DspHeadphoneCardTextProps extends SizedProps {
  text: string
  isTitle?: boolean
  overflowType?: TextOverflow
  automationId?: string
}

/**
 * A title stands out differently by size: large text moves from heading5 to heading4, while small
 * text stays bodyText2 and is highlighted. The remaining props go unchanged to whichever text is
 * drawn.
 */
export function DspHeadphoneCardText({
  text,
  textSize,
  isTitle = false,
  ...props
}: DspHeadphoneCardTextProps) {
  return textSize === 'large' ? (
    <HeadingText {...props} headingType={isTitle ? 'heading4' : 'heading5'} colorId={colorIds.title}>
      {text}
    </HeadingText>
  ) : (
    <BodyText {...props} bodyTextType="bodyText2" highlightValue={isTitle} colorId={colorIds.title}>
      {text}
    </BodyText>
  )
}

/**
 * Kept to one line and cut with an ellipsis, because the rows that use it have a fixed height.
 */
export function DspHeadphoneProductName({
  text,
  textSize,
  automationId,
}: SizedProps & { text: string; automationId?: string }) {
  // Shared by both sizes. The const assertion keeps 'ellipsis' a literal; as a plain string it
  // wouldn't fit the type of the prop.
  const looks = { automationId, colorId: colorIds.title, wrapText: false, overflowType: 'ellipsis' } as const
  return textSize === 'large' ? (
    <HeadingText {...looks} headingType="heading2">
      {text}
    </HeadingText>
  ) : (
    <BodyText {...looks} bodyTextType="bodyText1" highlightValue>
      {text}
    </BodyText>
  )
}

// — Pictures —

/** A picture of a repository, or what stands in for it where there is none or it can't be had. */
function RepositoryPicture({
  url,
  fallback,
  ...props
}: Omit<ImageProps, 'source'> & { url: string | undefined; fallback: ReactNode }) {
  // Holds the address that failed instead of a flag, so no reset is needed when the component gets
  // another picture. If a fails, the fallback shows; once the url is b, it differs from a and b is
  // tried. Should b fail as well, it replaces a, and a would be tried again.
  const [failedUrl, setFailedUrl] = useState<string>()
  // An empty address counts as none, so no request is made for it. The state hook stands above
  // this return because hooks have to run on every render.
  if (!url || url === failedUrl) return fallback
  return (
    <Image
      {...props}
      source={servedImages.sourceOf({ url, key: undefined })}
      resizeMode="contain"
      onError={() => setFailedUrl(url)}
    />
  )
}

/**
 * The picture and the icon that replaces it get the same colour and the same square box, so the
 * text beside them doesn't move when a picture fails.
 */
export function ProductLineArt({ url, size }: { url: string | undefined; size: number }) {
  const color = useThemeColor(colorIds.title)
  const box = { width: size, height: size }
  return (
    <RepositoryPicture
      url={url}
      fallback={<TarnImage image="headphonesIcon" style={[box, { color }]} />}
      tintColor={color}
      accessibilityHidden
      style={box}
    />
  )
}

// — Choices —

export interface DspHeadphoneVendorTileProps {
  vendor: Vendor
  /**
   * Undefined, or a logo that fails to load, puts the maker's name on the tile as text. Screen
   * readers get the name in both cases, through the label of the tile.
   */
  logoUrl: string | undefined
  onTap: () => void
  automationId: string
}

/** As high as it is wide. */
export const DspHeadphoneVendorTile = ({
  vendor,
  logoUrl,
  onTap,
  automationId,
}: DspHeadphoneVendorTileProps) => (
  <InteractionScaler automationId={automationId} accessibilityLabel={vendor.name} onTap={onTap}>
    <View
      style={{
        aspectRatio: 1,
        justifyContent: 'center',
        borderRadius: 6,
        overflow: 'hidden',
        backgroundColor: useThemeColor(colorIds.white),
      }}
    >
      <RepositoryPicture
        url={logoUrl}
        fallback={
          <BodyText
            bodyTextType="bodyText1"
            highlightValue
            colorId={colorIds.textOnWhite}
            alignment="center"
            style={{ padding: 8 }}
          >
            {vendor.name}
          </BodyText>
        }
        style={{ width: '100%', height: '100%' }}
      />
    </View>
  </InteractionScaler>
)

export interface DspHeadphoneModelRowProps extends SizedProps {
  product: Product
  /**
   * When undefined, the headphones icon is drawn in its place.
   */
  lineArtUrl: string | undefined
  presetCount: number
  onTap: () => void
  automationId: string
}

/**
 * The base of several rows here. It comes first in their style arrays, so that later entries can
 * override it.
 */
const row = { flexDirection: 'row', alignItems: 'center' } as const

export function DspHeadphoneModelRow({
  product,
  lineArtUrl,
  presetCount,
  onTap,
  automationId,
  textSize,
}: DspHeadphoneModelRowProps) {
  const s = useS()
  const isLarge = textSize === 'large'
  const backgroundColor = useThemeColor(colorIds.tint)
  // The same id for both sizes, so whatever looks the title up needn't know which layout is shown.
  const title = { automationId: 'dsp_headphone_model_title', overflowType: 'ellipsis' } as const
  // Made once and placed in one of two spots: below the name in the large layout, at the end of
  // the row in the small one.
  const count = (
    <BodyText
      bodyTextType={isLarge ? 'bodyText1' : 'bodyText3'}
      colorId={colorIds.title}
      automationId="dsp_headphone_model_count"
    >
      {s.xPresets(presetCount)}
    </BodyText>
  )
  // A large row fills the height its parent gives it: the outer element takes 100 % and the
  // coloured box inside at least as much, so the background leaves no gap. A small row is 78 high
  // whatever its parent does. In that case the outer style is false, which counts as no style.
  return (
    <InteractionScaler automationId={automationId} onTap={onTap} style={isLarge && { height: '100%' }}>
      <View
        style={[
          row,
          { backgroundColor, borderRadius: isLarge ? 12 : 8, gap: isLarge ? 24 : 8 },
          isLarge ? { minHeight: '100%', padding: 16, paddingEnd: 24 } : { height: 78, padding: 16 },
        ]}
      >
        <ProductLineArt url={lineArtUrl} size={isLarge ? 64 : 44} />
        <View style={{ flex: 1, gap: 4 }}>
          {isLarge ? (
            <HeadingText {...title} headingType="heading4" colorId={colorIds.title} maxTextLines={2}>
              {product.name}
            </HeadingText>
          ) : (
            <BodyText {...title} bodyTextType="bodyText1" highlightValue maxTextLines={2}>
              {product.name}
            </BodyText>
          )}
          {isLarge && count}
        </View>
        {!isLarge && count}
      </View>
    </InteractionScaler>
  )
}

export interface DspHeadphoneProductRowProps extends SizedProps {
  vendor: Vendor
  product: Product
  lineArtUrl: string | undefined
  subtitle: string
}

/** Says whose presets follow. */
export function DspHeadphoneProductRow({
  vendor,
  product,
  lineArtUrl,
  subtitle,
  textSize,
}: DspHeadphoneProductRowProps) {
  // The large height of 88 less the padding of 24 leaves 64, just the size of the picture. A
  // change to one of these numbers calls for a change to the others.
  const isLarge = textSize === 'large'
  return (
    <View style={[row, { height: isLarge ? 88 : 78, paddingBottom: isLarge ? 24 : 0 }]}>
      <ProductLineArt url={lineArtUrl} size={isLarge ? 64 : 44} />
      <View style={{ flex: 1, marginStart: isLarge ? 16 : 8, marginEnd: 4 }}>
        <DspHeadphoneProductName
          text={`${vendor.name} ${product.name}`}
          textSize={textSize}
          automationId="dsp_headphone_product_title"
        />
      </View>
      <BodyText
        bodyTextType={isLarge ? 'bodyText1' : 'bodyText3'}
        colorId={colorIds.tertiaryText}
        automationId="dsp_headphone_product_subtitle"
      >
        {subtitle}
      </BodyText>
    </View>
  )
}

export interface DspHeadphoneEqualizerRowProps extends SizedProps {
  equalizer: Equalizer
  /**
   * A selected row is filled, any other one is outlined. Both colours are fetched regardless,
   * since a hook mustn't depend on this value.
   */
  isSelected: boolean
  /**
   * The caller decides what the link says and does; the row doesn't derive either from isSelected.
   */
  actionText: string
  onAction: () => void
  automationId: string
}

export function DspHeadphoneEqualizerRow({
  equalizer,
  isSelected,
  actionText,
  onAction,
  automationId,
  textSize,
}: DspHeadphoneEqualizerRowProps) {
  const isLarge = textSize === 'large'
  // The border colour becomes part of a shadow string, where undefined would turn into the word
  // "undefined" and spoil the whole value; black steps in to prevent that.
  const [fill, borderColor] = [useThemeColor(colorIds.tint), useThemeColor(colorIds.objectIcon) ?? '#000000']
  // The link, the author and the details derive their ids from the id of the row, so ids stay
  // distinct as long as the caller gives each row its own. These props fit both kinds of link used
  // below.
  const action = {
    text: actionText,
    onTap: onAction,
    automationId: derivedAutomationId(automationId, 'action'),
  }
  // The outline is an inset shadow and not a border, so it takes up no room: a row keeps its size
  // and its text stays put when it becomes selected. Without details the second line is left out
  // altogether, which makes the row lower.
  return (
    <View
      testID="dsp_headphone_eq_preset_row"
      style={[
        row,
        { gap: 8, borderRadius: isLarge ? 12 : 8 },
        isLarge ? { paddingHorizontal: 24, paddingVertical: 18 } : { padding: 16 },
        isSelected ? { backgroundColor: fill } : { boxShadow: `inset 0 0 0 1px ${borderColor}` },
      ]}
    >
      <View style={{ flex: 1, gap: isLarge ? 4 : 0 }}>
        <DspHeadphoneCardText
          text={equalizer.author}
          textSize={textSize}
          isTitle
          overflowType="ellipsis"
          automationId={derivedAutomationId(automationId, 'title')}
        />
        {equalizer.details && (
          <DspHeadphoneCardText
            text={equalizer.details}
            textSize={textSize}
            overflowType="ellipsis"
            automationId={derivedAutomationId(automationId, 'subtitle')}
          />
        )}
      </View>
      {isLarge ? (
        <PrimaryBodyTextLink {...action} bodyTextType="bodyText1" />
      ) : (
        <PrimaryTextLink {...action} />
      )}
    </View>
  )
}
