/*
 * Lists the groups of stored preferences by name, with buttons that log or clear one group or all
 * of them. Logging passes each field through `hideSecrets` to the group's own logger. Clearing
 * acts at once, without asking first.
 */
import { di } from '#common/service_locator.ts'
import { sortedBy } from '#common/sorted_by.ts'
import { hideSecrets } from '#src/logging/hide_secrets.ts'
import { PreferencesManager } from '#src/preferences/preferences_manager.ts'
import type { PreferencesNamespace } from '#src/preferences/preferences_namespace.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { ButtonRow, PanelButton } from '../panel_button.tsx'
import { monospaced } from '../read_out.tsx'

/**
 * Strings are taken as they are, so that they get no quotes. `JSON.stringify` gives undefined for
 * undefined, which the template in `log` then prints as a word.
 */
const textOf = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value))

/**
 * Name and value go through `hideSecrets` as one text, such as `group.field: 5`, so it is given
 * the name along with the value.
 */
function log({ namespace, fieldList, logger }: PreferencesNamespace): void {
  for (const { name, value } of fieldList) logger.info(hideSecrets(`${namespace}.${name}: ${textOf(value)}`))
}

/** Writes to the log what is stored, or brings back the defaults: all of it, or one group. */
export function PreferencesManagerInfo() {
  const manager = di.get(PreferencesManager)
  // The name that orders the groups is also the key of each row, so two groups must not share one.
  const namespaces = sortedBy(manager.allPreferenceNamespaces(), ({ namespace }) => namespace)
  return (
    <View style={{ gap: 8 }}>
      <ButtonRow style={{ justifyContent: 'flex-end' }}>
        <PanelButton onTap={() => namespaces.forEach(log)}>Log all</PanelButton>
        <PanelButton onTap={() => manager.clear()}>Clear all</PanelButton>
      </ButtonRow>
      {namespaces.map(namespace => (
        <View key={namespace.namespace} style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
          <Text numberOfLines={1} style={[monospaced, { flex: 1 }]}>
            {namespace.namespace}
          </Text>
          <PanelButton onTap={() => log(namespace)}>Log</PanelButton>
          <PanelButton onTap={() => namespace.clear()}>Clear</PanelButton>
        </View>
      ))}
    </View>
  )
}
