import type { ReactNode } from 'react'
import { CrossFadeSwitcher } from '#src/design_system/controls/content_swapper.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText, type BodyTextType } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { PlaylistFolder } from '#src/library/playlists/playlist_folder.ts'
import type { FolderLocation } from '#src/records/folder_records.ts'
import { BackArrow } from '#src/ui/pages/headers/small_page_pieces.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { PlaylistFolderIcon } from './playlist_folder_icon.tsx'

export interface PathIndicatorComponent {
  text: string
  leadingIcon?: ReactNode
  /** The last one usually has none: it is where one is. */
  onTap?: (() => void) | undefined
}

export interface PathIndicatorProps {
  /** From the outermost. */
  components: readonly PathIndicatorComponent[]
  bodyTextType?: BodyTextType | undefined
  colorId?: string
  /** Stands before the first one. */
  leading?: ReactNode
  /** Between its lines. */
  runSpacing?: number
  /** Above and below each name, so that it is easily hit. */
  verticalPadding?: number | undefined
  automationId?: string | undefined
}

const row = { flexDirection: 'row', alignItems: 'center' } as const

/** The names on the way to a place, in as many lines as they need. */
export function PathIndicator({
  components,
  bodyTextType = 'bodyText3',
  colorId = colorIds.title,
  leading,
  runSpacing = 5,
  verticalPadding: paddingVertical = 0,
  automationId,
}: PathIndicatorProps) {
  const arrow = useThemeColor(colorIds.faintIcon)
  const last = components.length - 1
  return (
    <CrossFadeSwitcher rate="slow" alignment="centerStart">
      <View
        key={components.map(({ text }) => text).join('/')}
        testID={automationId}
        style={[row, { flexWrap: 'wrap', rowGap: runSpacing }]}
      >
        {leading}
        {components.map(({ text, leadingIcon, onTap }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: folders in each other may have one name
          <View key={index} style={[row, { maxWidth: '100%' }]}>
            <InteractionScaler onTap={onTap} style={[row, { gap: 6, flexShrink: 1, paddingVertical }]}>
              {leadingIcon}
              <BodyText
                bodyTextType={bodyTextType}
                highlightValue={index === last}
                colorId={colorId}
                wrapText={false}
                overflowType="fade"
                style={{ flexShrink: 1 }}
              >
                {text}
              </BodyText>
            </InteractionScaler>
            {index < last && <Icon name="forward" size={15} style={{ color: arrow, marginHorizontal: 2 }} />}
          </View>
        ))}
      </View>
    </CrossFadeSwitcher>
  )
}

export interface PlaylistFolderFullPathDetailProps extends Pick<PathIndicatorProps, 'bodyTextType'> {
  folder: PlaylistFolder
  /** Follow the folder's own name. */
  extraComponents?: readonly string[]
  /** Without it, the names can't be tapped, and there is no arrow back. */
  onOpen?: (folder: PlaylistFolder) => void
}

/** The names of all folders on the way to a playlist folder, which lead back to them. */
export function PlaylistFolderFullPathDetail({
  folder,
  extraComponents = [],
  onOpen,
  bodyTextType,
}: PlaylistFolderFullPathDetailProps) {
  const s = useS()
  useListenable(folder)
  const { path } = folder
  const parent = path.at(-2)
  return (
    <PathIndicator
      automationId="playlist_folder_path"
      bodyTextType={bodyTextType}
      verticalPadding={10}
      leading={onOpen && parent && <BackArrow onTap={() => onOpen(parent)} />}
      components={[
        ...path.map(step => ({
          text: step.parentId === undefined ? s.allPlaylists : step.getName(s),
          leadingIcon: step.isStreamingFolder && (
            <PlaylistFolderIcon folder={step} size={16} opacity={1} usesTinyImage={false} />
          ),
          onTap: onOpen && step !== folder ? () => onOpen(step) : undefined,
        })),
        ...extraComponents.map(text => ({ text })),
      ]}
    />
  )
}

/** Where one of the server's storage locations is. */
export const FolderLocationPathIndicator = ({
  location,
  automationId,
}: {
  location: FolderLocation
  automationId?: string | undefined
}) => (
  <PathIndicator
    components={location.pathComponents.map(text => ({ text }))}
    colorId={colorIds.tertiaryText}
    runSpacing={0}
    automationId={automationId}
  />
)
