/*
 * Holds a catalogue of pictures and draws them by name. An entry carries a path, a size and, for
 * bitmaps, the folders of its variants. `TarnImage` looks the entry up, works out the file that
 * suits the brightness of the theme, and then draws either a drawing from its plain path or a
 * bitmap from the path of its variant. A bitmap's `source` is therefore no file by itself: the
 * variant's folder has to be put in first.
 */
import type { AssetName } from '#assets/asset.ts'
import { type ElementProps, Image } from '#toolkit/views/basic.ts'
import { Icon, Svg } from '#toolkit/views/picture.tsx'
import { colorIds } from '../themes/colors.ts'
import { useTheme, useThemeColor } from '../themes/theme.tsx'
import type { ThemeBrightnessBias } from '../themes/theme_definition.ts'

/** Where a picture for a dark screen lies, and one for a light screen, below the picture's own folder. */
export interface BrightnessVariants {
  low?: string
  high?: string
}

/**
 * The order matters: without a theme the first folder is taken, which here is the dark one.
 */
const both: BrightnessVariants = { low: 'dark', high: 'light' }
/**
 * On a dark screen there is no `low` to take, so these pictures show their light file there too.
 */
const lightOnly: BrightnessVariants = { high: 'light' }

/** The file of a picture that comes in variants; without a theme, or without the variant that it wants, the first there is. */
export function brightnessAwareAsset(
  name: AssetName,
  bias: ThemeBrightnessBias | undefined,
  variants: BrightnessVariants = both,
): AssetName {
  // Stays undefined in two cases, when there is no bias and when the variants lack the side it
  // asks for. A bias other than 'dark' counts as light.
  const wanted = bias && (bias === 'dark' ? variants.low : variants.high)
  // `Object.values` keeps the order in which the variants were written, so `both` falls back to
  // 'dark' and `lightOnly` to 'light'. At least one folder has to be given, as there is nothing
  // further to fall back to.
  const folder = wanted ?? Object.values(variants)[0]
  // The pattern takes what follows the last slash and puts the folder before it:
  // 'assets/images/logo.png' with 'light' becomes 'assets/images/light/logo.png'. The type can't
  // follow this, hence the cast; that the file exists is left to the test of the catalogue.
  return name.replace(/[^/]+$/, file => `${folder}/${file}`) as AssetName
}

/**
 * Follows the theme around the component, so it has to be called as a hook, on every render.
 * Outside a theme the bias is undefined and the first variant is used.
 */
function useBrightnessAwareAsset(name: AssetName, variants?: BrightnessVariants): AssetName {
  return brightnessAwareAsset(name, useTheme()?.brightnessBias, variants)
}

/**
 * Whether `variants` is there decides more than the path: it also chooses between `Svg` and
 * `Image`.
 */
interface Picture {
  /**
   * For a bitmap this is the path without the variant's folder.
   */
  source: AssetName
  /** In pixels, where its style says nothing else. */
  width: number
  height: number
  /** Those that have none are drawings in the colour of what is around them. */
  variants?: BrightnessVariants
}

const folder = 'assets/images/image_icons'

/**
 * One number makes a square: `vector('folder_icon_tiny', 16)` is 16 by 16, while
 * `vector('folder_icon', 48, 43)` is wider than high. Leaving out `variants` is what marks the
 * entry as a drawing.
 */
const vector = (file: string, width = 24, height = width): Picture => ({
  source: `${folder}/vector/${file}.svg`,
  width,
  height,
})

/**
 * `bitmap(both, 'signal_path_lossless', 24)` stores 'bitmap/signal_path_lossless.png' under the
 * folder above; in a dark theme the file that is opened is 'bitmap/dark/signal_path_lossless.png'.
 */
const bitmap = (variants: BrightnessVariants, file: string, width: number, height = width): Picture => ({
  source: `${folder}/bitmap/${file}.png`,
  width,
  height,
  variants,
})

/** The pictures of devices, services, folders and states. */
export const TarnImages = {
  airPlayIcon: vector('airplay_icon'),
  bluetoothIcon: vector('bluetooth_icon'),
  carAltIcon: vector('car2_icon'),
  carIcon: vector('car_icon'),
  chromecastIcon: vector('chromecast_icon'),
  classical: vector('classical_icon'),
  closeIcon: vector('close_icon'),
  cloudIcon: vector('cloud_icon'),
  createFolderIcon: vector('folder_icon_create'),
  deleteIcon: vector('delete_icon'),
  devialetAirIcon: vector('devialet_air_icon'),
  downArrow: vector('down_arrow_icon'),
  downloadIcon: vector('download_icon'),
  earbudsIcon: vector('earbuds_icon'),
  encodingIcon: vector('encoding_icon'),
  exportInCircle: vector('export_in_circle'),
  fileIcon: vector('file_icon'),
  focusStar: vector('focus_star'),
  folderIcon: vector('folder_icon', 48, 43),
  folderIconTiny: vector('folder_icon_tiny', 16),
  folderOutlineGrey: vector('folder_outline_grey', 48, 43),
  folderOutlineWhite: vector('folder_outline_white', 48, 43),
  genericDeviceIcon: vector('generic_device_icon'),
  grid: vector('grid_icon'),
  hdmiIcon: vector('hdmi_icon'),
  headphonesIcon: vector('headphones_icon'),
  importedFolderIcon: vector('folder_icon_imported', 48, 43),
  importedFolderIconTiny: vector('folder_icon_imported_tiny', 16),
  iTunesFolderIcon: vector('folder_icon_itunes', 48, 43),
  iTunesFolderIconTiny: vector('folder_icon_itunes_tiny', 16),
  kkBoxFolderIconTiny: vector('folder_icon_kkbox_tiny', 16),
  kkboxIcon: vector('kkbox_icon'),
  kkboxSimpleOpaque: vector('kkbox_simple_opaque', 64, 64),
  kkboxSmall: vector('kkbox_small', 16),
  list: vector('list_icon'),
  listenLaterAdd: vector('listen_later_add'),
  listenLaterRemove: vector('listen_later_remove'),
  meridianIcon: vector('meridian_icon'),
  noConnectionIcon: vector('no_connection_icon'),
  nugsLogo: vector('nugs_logo', 54, 26),
  nugsLogoSmall: vector('nugs_logo_small', 16),
  nugsLogoSolid: vector('nugs_logo_solid'),
  orvelFromTarnLogo: vector('orvel_from_tarn_logo', 106, 52),
  pauseCircleIcon: vector('pause_circle_icon'),
  phoneIcon: vector('phone_icon'),
  playCircleIcon: vector('play_circle_icon'),
  playIcon: vector('play'),
  qobuzFolderIconTiny: vector('folder_icon_qobuz_tiny', 16),
  qobuzIcon: vector('qobuz_simple'),
  radio: vector('radio'),
  sarnoLogo: vector('sarno_logo', 106, 24),
  shuffleIcon: vector('shuffle'),
  smartDownloadIcon: vector('smart_download_icon'),
  smartPlaylistIcon: vector('smart_playlist_icon'),
  smartSpeakerIcon: vector('speaker2_icon'),
  songcastIcon: vector('songcast_icon'),
  speakerIcon: vector('speaker_icon'),
  startRadio: vector('start_radio'),
  stationIcon: vector('station_icon'),
  tabletIcon: vector('tablet_icon'),
  tarnMoonIcon: vector('tarn_moon_icon'),
  tarnWordMarkIcon: vector('tarn_wordmark_icon', 46, 16),
  tidalFolderIconTiny: vector('folder_icon_tidal_tiny', 16),
  tidalIcon: vector('tidal_icon'),
  tidalLogoSolid: vector('tidal_logo_solid'),
  trackIcon: vector('track_icon'),
  upArrow: vector('up_arrow_icon'),
  usbDacIcon: vector('usb_dac_icon'),
  usbIcon: vector('usb_icon'),
  versionsIcon: vector('versions_icon'),
  homeBgCircle1: bitmap(lightOnly, 'home_bg_circle_1', 500),
  homeBgCircle2: bitmap(lightOnly, 'home_bg_circle_2', 500),
  homeBgCircle3: bitmap(lightOnly, 'home_bg_circle_3', 500),
  nugsLogoAndWordBitmap: bitmap(both, 'nugs_logo_and_word', 148, 40),
  nugsLogoColor: bitmap(lightOnly, 'nugs_logo_color', 20),
  qobuzLogoMedium: bitmap(lightOnly, 'Qobuz_logo_medium', 64),
  qobuzLogoSmall: bitmap(lightOnly, 'Qobuz_logo_small', 24),
  signalPathClipping: bitmap(lightOnly, 'signal_path_clipping', 24),
  signalPathDisabled: bitmap(lightOnly, 'signal_path_disabled', 24),
  signalPathEnhanced: bitmap(both, 'signal_path_enhanced', 24),
  signalPathHighQuality: bitmap(lightOnly, 'signal_path_high_quality', 24),
  signalPathLossless: bitmap(both, 'signal_path_lossless', 24),
  signalPathLowQuality: bitmap(lightOnly, 'signal_path_low_quality', 24),
  tarnServerOfflineOs: bitmap(both, 'tarn_server_offline_os', 326, 120),
  tarnServerOfflinePc: bitmap(both, 'tarn_server_offline_pc', 326, 120),
} satisfies Record<string, Picture>
/**
 * Taken from the keys, which `satisfies` keeps as they are written, so a new entry becomes a valid
 * name by itself and a misspelt one doesn't compile.
 */
export type TarnImageName = keyof typeof TarnImages

/** One of the application's pictures, in its own size unless its style has another. Drawings take the style's `color`. */
export function TarnImage({ image, style, ...props }: ElementProps & { image: TarnImageName }) {
  const { source, width, height, variants }: Picture = TarnImages[image]
  // Called before the branch below because hooks must run in the same order on each render, even
  // if `image` changes from a bitmap to a drawing. For a drawing the result isn't used.
  const variant = useBrightnessAwareAsset(source, variants)
  // The given style comes second, so that its width or height replaces that of the catalogue.
  const sized = [{ width, height }, style]
  // The other props are spread first; `source` and `style` can't be replaced by them.
  if (!variants) return <Svg {...props} source={source} style={sized} />
  return <Image {...props} source={variant} resizeMode="contain" style={sized} />
}

/** Stands in the lines that tell where a playlist comes from. */
export function AdaptiveQobuzIcon() {
  // An icon called by its name, not an entry of the catalogue. The shift is a transform, so it
  // moves the sign by four pixels without changing the room it takes in the line.
  return (
    <Icon
      name="qobuz"
      style={{ color: useThemeColor(colorIds.tertiaryText), transform: [{ translateX: -4 }] }}
    />
  )
}
