const KIB = 1024
const MIB = KIB * KIB

/** How much browsers usually let one application store, in bytes. */
export const QUOTA = 5 * MIB

/** The approximate size of local storage, which takes two bytes for each character. */
export function storageBytes(): number {
  try {
    return 2 * Object.entries(localStorage).flat().join('').length
  } catch {
    // If local storage is blocked, nothing is stored.
    return 0
  }
}

export const formatBytes = (bytes: number): string =>
  bytes > MIB ? `${(bytes / MIB).toFixed(1)} MB` : `${Math.round(bytes / KIB)} KB`
