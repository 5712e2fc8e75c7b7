/*
 * Starts the gallery on LUMO_PORT, or 4380 without it, and prints its address.
 */
import { startGallery } from './start_gallery.tsx'

const { address } = await startGallery(Number(process.env.LUMO_PORT ?? 4380))
console.log(`The gallery is at ${address}`)
