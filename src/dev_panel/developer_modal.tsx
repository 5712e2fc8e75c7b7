/*
 * Opens a sheet over the current page with a heading, a close button, a text size slider and the
 * list of sections. Each opening builds its own cubit from the stored preferences, and the frame,
 * the slider and the list share it. Moving the slider changes the cubit's state, from which the
 * frame takes its font size; the size is stored once the slide is concluded. The view that opened
 * the sheet is handed down through `openerKey`, for work that goes on after the panel is gone.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { di } from '#common/service_locator.ts'
import type { Core } from '#src/core/core.ts'
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { sheetWidthIn } from '#src/design_system/controls/drawers/sheet_max_width.tsx'
import { PrimaryBasicSlider } from '#src/design_system/controls/inputs/basic_slider.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import { useStateOf } from '#toolkit/tree/follow.ts'
import { Inherited } from '#toolkit/tree/inherited.tsx'
import { useWindow } from '#toolkit/tree/use_window.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { MessageHost } from '#toolkit/views/message_host.tsx'
import type { Route } from '#toolkit/views/route.ts'
import { showSheet } from '#toolkit/views/sheet.tsx'
import { openerKey } from './dev_panel_section.ts'
import { DeveloperInfoCubit } from './developer_info_cubit.ts'
import { SectionList } from './section_list.tsx'

const title = 'Developer Panel'
/**
 * Left free between the top inset and the panel: a window 844 high with an inset of 47 gives 844 -
 * 47 - 24 = 773.
 */
const gapAbove = 24

/** Shows the inner state of the running application, over whatever page is open. */
export const DeveloperModal = {
  /** Settles when it is closed. */
  async show(context: ViewContext, core: Core): Promise<void> {
    // The close button acts on the route itself, which is what lets the wait for the sheet below
    // come to an end.
    const build = (route: Route) => (
      <Inherited of={openerKey} value={context}>
        <Panel core={core} close={() => route.close()} />
      </Inherited>
    )
    await showSheet(context, build, { label: title, style: sheetWidthIn(context) })
  },
}

function Panel({ core, close }: { core: Core; close: () => void }) {
  // Passing a function means that the cubit is built for the first render and reused by later
  // ones.
  const [cubit] = useState(() => new DeveloperInfoCubit(di.get(PreferencesManager).devPanelPreferences))
  // The cubit ends with the panel, so nothing that outlives the sheet may hold on to it.
  useEffect(() => () => cubit.close(), [cubit])
  return (
    <Frame cubit={cubit}>
      <MessageHost>
        <View style={{ flexDirection: 'row', alignItems: 'center', paddingStart: 16 }}>
          <Text accessibilityRole="header" style={{ flex: 1, fontSize: 18, fontWeight: 700 }}>
            {title}
          </Text>
          <InteractiveIcon
            icon="close"
            automationId="sheet_close"
            accessibilityLabel="Close"
            hitAreaPadding={{ padding: 12 }}
            onTap={close}
          />
        </View>
        <TextSizeRow cubit={cubit} />
        <SectionList core={core} cubit={cubit} />
      </MessageHost>
    </Frame>
  )
}

/**
 * Defined once outside the components, so the selector stays the same function from render to
 * render.
 */
const fontSizeOf = ({ fontSize }: DeveloperInfoCubit['state']) => fontSize

/** All text in it has the size that is chosen, unless it is a control's. */
function Frame({ cubit, children }: { cubit: DeveloperInfoCubit; children: ReactNode }) {
  // Without a window the height counts as 844 and the inset as 0, which makes the panel 820 high.
  const { height = 844, insets } = useWindow() ?? {}
  return (
    <View
      testID="dev_panel"
      style={{
        height: height - (insets?.top ?? 0) - gapAbove,
        overflow: 'hidden',
        borderTopStartRadius: 25,
        borderTopEndRadius: 25,
        backgroundColor: useThemeColor(colorIds.surface),
        color: useThemeColor(colorIds.primaryText),
        fontSize: useStateOf(cubit, fontSizeOf),
      }}
    >
      {children}
    </View>
  )
}

const label = { fontSize: 12 } as const

function TextSizeRow({ cubit }: { cubit: DeveloperInfoCubit }) {
  // Follows the same state that the slider changes, so the number beside it moves during the
  // slide. Sizes can be fractions: 13.6 is shown as 14.
  const fontSize = useStateOf(cubit, fontSizeOf)
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: 12, paddingHorizontal: 16 }}>
      <Text style={label}>Text size</Text>
      <PrimaryBasicSlider
        automationId="dev_panel_slider"
        accessibilityLabel="Text size"
        minValue={7}
        maxValue={24}
        initialValue={fontSize}
        valueChangeHandler={size => {
          // Changes the state alone, so that a slide doesn't write to the preferences at every
          // step.
          cubit.previewFontSize(size)
          return size
        }}
        onChangedConcluded={size => cubit.saveFontSize(size)}
        style={{ flex: 1 }}
      />
      <Text style={label}>{Math.round(fontSize)}</Text>
    </View>
  )
}
