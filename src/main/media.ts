/*
 * Keeps a list of audio files that the user picked, as a map from id to path that is stored in a
 * JSON file. The handlers and `pathOf` share one map in memory, which is read at first use and
 * written back after each pick or removal. The page receives ids and names, while paths stay on
 * this side and are looked up by id when a file is needed.
 */
import { existsSync, readFileSync } from 'node:fs'
import { basename, extname } from 'node:path'
import type { Shell } from '../shell/port.ts'
import { AUDIO_TYPES } from './audio.ts'
import { replaceFile } from './files.ts'
import type { Group } from './requests.ts'

interface Media {
  requests: Group<'media'>
  pathOf: (id: string) => string | undefined
}

/** The user's own audio files. The web page only knows their ids, and only the file chooser can add a file. */
export function registerMedia(shell: Pick<Shell, 'can' | 'pickFiles'>, mapFile: string): Media {
  let paths: Map<string, string> | undefined
  let counter = 0

  function loadPaths() {
    // Read only once, so later changes to the file by others are not seen and are overwritten by
    // the next save.
    paths ??= readMap(mapFile)
    return paths
  }

  function savePaths() {
    try {
      replaceFile(mapFile, JSON.stringify(Object.fromEntries(loadPaths())))
    } catch {
      // The whole list is written each time, so the next write that succeeds includes this change.
    }
  }

  // The time separates the ids of different runs, and the counter those made within the same
  // millisecond. Both are in base 36, so a counter of 36 is written as "10".
  function createId() {
    counter += 1
    return `m${Date.now().toString(36)}${counter.toString(36)}`
  }

  async function pick() {
    if (!shell.can.pickFiles) return []
    const chosen = await shell.pickFiles({
      title: 'Add audio to your focus library',
      filterName: 'Audio',
      extensions: Object.keys(AUDIO_TYPES).map((extension) => extension.slice(1)),
    })
    if (chosen.length === 0) return []
    const known = loadPaths()
    // The map turned around, from path to id, so that a file picked earlier keeps its id.
    const ids = new Map([...known].map(([id, path]) => [path, id]))
    const picked = chosen.map((path) => {
      const id = ids.get(path) ?? createId()
      // Also recorded here, so that a path that occurs twice in `chosen` gets the same id both
      // times.
      ids.set(path, id)
      known.set(id, path)
      return { id, name: nameOf(path) }
    })
    savePaths()
    return picked
  }

  return {
    requests: {
      'media:pick': pick,
      'media:forget': (id) => {
        // Ids come from the page and may be of any type; anything but a known string gives false
        // and writes nothing.
        const removed = typeof id === 'string' && loadPaths().delete(id)
        if (removed) savePaths()
        return removed
      },
      'media:list': () =>
        [...loadPaths()].map(([id, path]) => ({ id, name: nameOf(path), missing: !existsSync(path) })),
      'media:verify': (ids) =>
        (Array.isArray(ids) ? (ids as unknown[]) : []).filter((id): id is string => {
          // An id counts only if it is listed and its file still exists. Nothing is removed from
          // the list here, so a file on an unplugged drive is found again later.
          const path = typeof id === 'string' ? loadPaths().get(id) : undefined
          return path !== undefined && existsSync(path)
        }),
    },
    pathOf: (id) => loadPaths().get(id),
  }
}

/**
 * A file that is absent or is not valid JSON gives an empty map, and entries whose value is not a
 * string are left out one by one.
 */
function readMap(file: string): Map<string, string> {
  try {
    const stored = JSON.parse(readFileSync(file, 'utf8')) as Record<string, unknown>
    return new Map(
      Object.entries(stored).filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
    )
  } catch {
    return new Map()
  }
}

function nameOf(path: string) {
  return basename(path, extname(path))
}
