import type { ReactNode } from 'react'
import { phoneControl } from '#platform/phone.ts'
import { useValue } from '#toolkit/tree/follow.ts'
import { Pressable, Text, View } from '#toolkit/views/basic.ts'
import { Svg } from '#toolkit/views/picture.tsx'
import { fill } from '#toolkit/views/style.ts'

/** What the phone shows while the application is in the background. It runs on, and a tap on its icon brings it back. */
export function PhoneHomeScreen({ children }: { children: ReactNode }) {
  const isInBackground = useValue(phoneControl.lifecycle.state) === 'paused'
  return (
    <>
      <View
        accessibilityHidden={isInBackground}
        pointerEvents={isInBackground ? 'none' : undefined}
        style={{ flex: 1 }}
      >
        {children}
      </View>
      {isInBackground && <HomeScreen />}
    </>
  )
}

function HomeScreen() {
  return (
    <View
      motion={{ duration: 250, from: { opacity: 0 } }}
      style={[
        fill,
        { opacity: 1, alignItems: 'center', justifyContent: 'center' },
        // Where the system forces its colours, there are no gradients: the application would be seen.
        { backgroundColor: '#0d1426' },
        { backgroundImage: 'linear-gradient(160deg, #0d1426, #233056 55%, #4a3a55)' },
      ]}
    >
      <Pressable
        testID="phone_open_app"
        accessibilityRole="button"
        onPress={() => phoneControl.lifecycle.report('resumed')}
        style={{ alignItems: 'center', gap: 8 }}
        lookScale={{ pressed: 0.95 }}
      >
        <Svg source="assets/images/app_icon.svg" style={{ width: 72, height: 72 }} />
        <Text style={{ color: '#ffffff', fontSize: 14 }}>Tarn Lumo</Text>
      </Pressable>
    </View>
  )
}
