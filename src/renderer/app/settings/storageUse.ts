const KIB = 1024
const MIB = KIB * KIB

/** What browsers leave to one application, in bytes. */
export const QUOTA = 5 * MIB

/** About how much the local store holds: it keeps two bytes for each character. */
export function storageBytes(): number {
  try {
    return 2 * Object.entries(localStorage).flat().join('').length
  } catch {
    // Where it is blocked, nothing is kept.
    return 0
  }
}

export const formatBytes = (bytes: number): string =>
  bytes > MIB ? `${(bytes / MIB).toFixed(1)} MB` : `${Math.round(bytes / KIB)} KB`
