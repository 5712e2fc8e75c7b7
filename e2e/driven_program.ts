// The phone as tests start it: the application, with a driver in it.
import './phone_driver.ts'
import '#src/main.tsx'
