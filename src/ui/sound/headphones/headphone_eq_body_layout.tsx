/*
 * Arranges the ready-made parts of the headphone drawer's body and decides how high the graph may
 * be. Standard text size puts everything in one scrolling column, with the graph sized from the
 * window. Large text size measures the room first, then either keeps the graph in view below a
 * scrolling introduction or, where the room is low, scrolls it all. The parts come in as nodes, so
 * nothing here knows about presets or loading.
 */
import type { ReactNode } from 'react'
import { useAppUiConfiguration } from '#src/ui/layout/app_ui_configuration.ts'
import { useWindow } from '#toolkit/tree/use_window.ts'
import { View } from '#toolkit/views/basic.ts'
import { type AvailableSize, Measured } from '#toolkit/views/measured.tsx'
import { ScrollView } from '#toolkit/views/scroll_view.tsx'
import { TouchArea } from '#toolkit/views/touch_area.ts'
import type { DspSettingsTextSize } from '../drawers/dsp_settings_drawer_parts.tsx'

export interface DspHeadphoneEqBodyLayoutProps {
  textSize: DspSettingsTextSize
  /**
   * Affects widths, columns and margins only; the preset node is placed whether this is true or
   * not.
   */
  hasPreset: boolean
  heading: ReactNode
  description: ReactNode
  customRepository: ReactNode
  preset: ReactNode
  /** As high as there is room. */
  graph: ReactNode
  licence: ReactNode
}

const side = 16

/** Dragging it never moves the drawer. */
export const DspHeadphoneEqBodyLayout = (props: DspHeadphoneEqBodyLayoutProps) => (
  <TouchArea testID="dsp_headphone_settings_drag_guard" dragAxis="vertical" style={{ flex: 1, minHeight: 0 }}>
    {props.textSize === 'large' ? (
      <Measured style={{ flex: 1 }}>{room => <LargeBody {...props} room={room} />}</Measured>
    ) : (
      <StandardBody {...props} />
    )}
  </TouchArea>
)

function StandardBody({
  heading,
  description,
  customRepository,
  preset,
  graph,
  licence,
}: DspHeadphoneEqBodyLayoutProps) {
  // A window that is not known counts as 844 high, which gives a graph of about 193. The minimum
  // of 150 takes over once the window is lower than about 655.
  const { height = 844 } = useWindow() ?? {}
  return (
    <ScrollView style={{ flex: 1 }} contentContainerStyle={{ paddingBottom: 16 }}>
      <View style={{ padding: side, paddingBottom: 2 }}>{heading}</View>
      <View style={{ paddingHorizontal: side, paddingBottom: 8 }}>{description}</View>
      {customRepository}
      {preset}
      <View style={{ height: Math.max(height * 0.229, 150), marginHorizontal: side, marginTop: 20 }}>
        {graph}
      </View>
      {licence}
    </ScrollView>
  )
}

function LargeBody({
  hasPreset,
  heading,
  description,
  customRepository,
  preset,
  graph,
  licence,
  room,
}: DspHeadphoneEqBodyLayoutProps & { room: AvailableSize }) {
  const { showsColumnsSideBySide: isWide } = useAppUiConfiguration()
  // The custom repository belongs to this part, so with two columns it stands on the left, under
  // the description. Without a preset beside it, wide text is held to 760 plus the padding on both
  // sides.
  const opening = (
    <>
      <View style={{ paddingHorizontal: side }}>{heading}</View>
      <View
        style={{
          padding: side,
          paddingBottom: 24,
          maxWidth: isWide && !hasPreset ? 760 + 2 * side : undefined,
        }}
      >
        {description}
      </View>
      {customRepository}
    </>
  )
  const introduction =
    isWide && hasPreset ? (
      <View style={{ flexDirection: 'row', gap: 8 }}>
        <View style={{ flex: 1, minWidth: 0 }}>{opening}</View>
        <View style={{ flex: 1, minWidth: 0 }}>{preset}</View>
      </View>
    ) : (
      <>
        {opening}
        {preset}
      </>
    )
  // The graph's height follows its width, less both margins, but never exceeds the room. A wide
  // room of 1000 by 700 gives 968 * 0.32, about 310; a narrow one 700 across gives 668 * 0.56,
  // about 374.
  const height = Math.min(room.height, (room.width - 2 * side) * (isWide ? 0.32 : 0.56))
  const marginTop = isWide || hasPreset ? 24 : 16
  // Below 400 there is too little height to hold the graph in place, so it scrolls along with the
  // rest.
  if (room.height < 400)
    return (
      <ScrollView style={{ flex: 1 }} contentContainerStyle={{ paddingBottom: 32 }}>
        {introduction}
        <View style={{ height, marginHorizontal: side, marginTop }}>{graph}</View>
        {licence}
      </ScrollView>
    )
  // The lower block does not shrink but is capped at the room less 160. With the 32 of padding
  // below, that leaves the introduction at least 128 to scroll in: a room of 700 gives the block
  // up to 540. When the cap bites, the graph gives way so that the licence keeps its place.
  return (
    <View style={{ flex: 1, paddingBottom: 32 }}>
      <ScrollView style={{ flexGrow: 0, flexShrink: 1, minHeight: 0 }}>{introduction}</ScrollView>
      <View style={{ flexShrink: 0, maxHeight: room.height - 160 }}>
        <View style={{ height, flexShrink: 1, minHeight: 0, marginHorizontal: side, marginTop }}>
          {graph}
        </View>
        {licence}
      </View>
    </View>
  )
}
