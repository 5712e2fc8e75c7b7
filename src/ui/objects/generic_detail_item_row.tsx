import type { ReactNode } from 'react'
import { derivedAutomationId } from '#src/design_system/controls/automation_id.tsx'
import { InteractionHighlighter } from '#src/design_system/controls/interaction_highlighter.tsx'
import { InteractionScaler } from '#src/design_system/controls/interaction_scaler.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPointBuilder } from '#src/design_system/log_points/ui_log_point.tsx'
import { withOpacity } from '#src/design_system/themes/color_values.ts'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { ContextMenuButton } from '#src/ui/menus/context_menu_button.tsx'
import {
  DownloadStatusIndicator,
  type DownloadStatusIndicatorProps,
} from '#src/ui/objects/downloading/download_status_indicator.tsx'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'

/** What whoever places the row of an object may ask of it. */
export interface DetailItemRowOptions {
  /** Its parts are called after it: "album_row_title". */
  automationId?: string | undefined
  /** Of the row while it is pressed. */
  activatedBackgroundColorId?: string | undefined
  /** Whether it has no ground of its own; it has none unless told otherwise. */
  transparentBackground?: boolean | undefined
  /** Begins with what kind of thing it is. */
  showType?: boolean | undefined
  useContextMenu?: boolean | undefined
  /** Otherwise it only shows the object. */
  isInteractive?: boolean | undefined
  /** Between the texts and the menu button. */
  auxiliaryRowItems?: ReactNode
  /** Each stands below the texts of the row. */
  additionalRows?: readonly ReactNode[] | undefined
  contentWrapper?: ((content: ReactNode) => ReactNode) | undefined
  imagePadding?: Style | undefined
}

/** Handlers are given a context inside the row, so that what they do is logged as done there. */
export type RowHandler = (context: ViewContext) => void

export interface GenericDetailItemRowProps extends DetailItemRowOptions {
  /** Fills a box of `imageSize`; without one the row has no such box. */
  image?: ReactNode
  imageSize?: number | undefined
  /** The lines of text. */
  children: ReactNode
  /** Of the texts, which take the room that is left unless told otherwise. */
  detailWidth?: number | undefined
  typeText?: string | undefined
  rowAlignment?: Style['alignItems'] | undefined
  /** Of a row that isn't transparent. */
  defaultBackgroundColorId?: string | undefined
  /** Shows how far its download has come. */
  download?: Omit<DownloadStatusIndicatorProps, 'automationId'> | undefined
  /** For the log: "Album row (album ID: …)". */
  itemDescription?: string | undefined
  onTap: RowHandler
  /** Both open the object's menu, as a rule. */
  onLongPress?: RowHandler | undefined
  onContextMenuTap?: RowHandler | undefined
  /** Of the menu button, where the row has none. */
  contextMenuAutomationId?: string | undefined
}

const fullWidth = { flexDirection: 'row', width: '100%' } as const

/** The one look of all rows of objects: a picture, lines of text, and a button for the object's menu. */
export function GenericDetailItemRow({ itemDescription, ...props }: GenericDetailItemRowProps) {
  return (
    <UiLogPointBuilder
      itemDescription={itemDescription}
      builder={context => <PressableRow {...props} context={context} />}
    />
  )
}

type RowProps = Omit<GenericDetailItemRowProps, 'itemDescription'> & { context: ViewContext }

function PressableRow(props: RowProps) {
  const { context, automationId, isInteractive = true, transparentBackground = true } = props
  const activated = useThemeColor(props.activatedBackgroundColorId ?? colorIds.restingHighlight)
  const ground = useThemeColor(props.defaultBackgroundColorId ?? colorIds.raisedSurface)
  const row = <RowContent {...props} />
  const content = props.contentWrapper?.(row) ?? row
  if (!isInteractive) return <View testID={automationId}>{content}</View>
  return (
    <InteractionScaler
      automationId={automationId}
      onTap={() => props.onTap(context)}
      onLongPress={() => props.onLongPress?.(context)}
    >
      <InteractionHighlighter
        defaultColor={transparentBackground ? activated && withOpacity(activated, 0) : ground}
        activatedColor={activated}
        hoverColor={activated}
        shape={{ borderRadius: 8 }}
      >
        {content}
      </InteractionHighlighter>
    </InteractionScaler>
  )
}

function RowContent({
  context,
  automationId,
  image,
  imageSize = 64,
  imagePadding,
  children,
  detailWidth,
  typeText = '',
  showType,
  rowAlignment = 'center',
  auxiliaryRowItems,
  additionalRows = [],
  download,
  useContextMenu = true,
  onContextMenuTap,
  contextMenuAutomationId,
}: RowProps) {
  const details = [
    { paddingStart: 16, paddingEnd: useContextMenu ? 0 : 16, minWidth: 0 },
    detailWidth === undefined ? { flex: 1 } : { width: detailWidth },
  ]
  const row = (
    <View style={[fullWidth, { alignItems: rowAlignment }]}>
      {image && (
        <View style={imagePadding}>
          <View style={{ width: imageSize, height: imageSize }}>{image}</View>
        </View>
      )}
      <View style={details}>
        {showType && (
          <BodyText
            bodyTextType="bodyText3"
            colorId={colorIds.tertiaryText}
            automationId={derivedAutomationId(automationId, 'label') ?? 'row_label'}
            style={{ marginBottom: 2 }}
          >
            {typeText}
          </BodyText>
        )}
        {children}
      </View>
      {auxiliaryRowItems}
      {download && (
        <DownloadStatusIndicator {...download} automationId={derivedAutomationId(automationId, 'button')} />
      )}
      {useContextMenu && (
        <ContextMenuButton
          onTap={() => onContextMenuTap?.(context)}
          automationId={derivedAutomationId(automationId, 'more') ?? contextMenuAutomationId}
        />
      )}
    </View>
  )
  if (additionalRows.length === 0) return row
  return (
    <View>
      {row}
      {additionalRows.map((additional, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing but their place
        <View key={index} style={[fullWidth, { alignItems: 'flex-start' }]}>
          <View style={{ width: imageSize }} />
          <View style={details}>{additional}</View>
        </View>
      ))}
    </View>
  )
}
