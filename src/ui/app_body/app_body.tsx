import { useCore } from '#src/app/core_scope.tsx'
import { useListenable } from '#toolkit/tree/follow.ts'
import { Text, View } from '#toolkit/views/basic.ts'

/** The frame around all screens of the main application. */
export function AppBody() {
  const core = useCore()
  useListenable(core)
  return (
    <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>
      <Text testID="listener">{core.profile?.name}</Text>
    </View>
  )
}
