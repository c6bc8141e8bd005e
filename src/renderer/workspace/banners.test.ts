/*
 * Checks which banner a page gets and how banner images are stored, copied and removed. Decoding
 * and encoding are stubbed: each file counts as a picture of 1800 by 4800 pixels and is encoded as
 * the same short data URL, so the tests can compare sizes and stored texts exactly.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { fillStorage } from '../../../test/renderer/storage'
import {
  clearBannerImage,
  copyBannerImage,
  gradientById,
  readBannerImage,
  resolveBanner,
  storeBannerImage,
} from './banners'
import type { BannerSetting } from './types'

const picture = new File(['x'], 'sea.png', { type: 'image/png' })
const canvasSizes: [width: number, height: number][] = []

beforeEach(() => {
  canvasSizes.length = 0
  vi.stubGlobal('createImageBitmap', () =>
    Promise.resolve({ width: 1800, height: 4800, close: () => undefined }),
  )
  // A `function` rather than an arrow, because `this` has to be the canvas whose size is recorded.
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockImplementation(function (this: HTMLCanvasElement) {
    canvasSizes.push([this.width, this.height])
    return 'data:image/jpeg;base64,sea'
  })
})

describe('a banner', () => {
  const css = (id: string) => ({ type: 'gradient', css: gradientById(id).css })
  // Only a missing setting leads to the gradient of the page type. An unknown gradient or a
  // missing image gives "ember", even on a habits page, whose own default is "dusk".
  it.each<[string, BannerSetting, string, unknown]>([
    ["shows its type's gradient by default", null, 'habits', css('dusk')],
    ['shows the first gradient for an unknown type', null, 'holograms', css('ember')],
    ['shows the first gradient for an unknown one', { type: 'gradient', id: 'mud' }, 'habits', css('ember')],
    [
      'shows the first gradient if its image is missing',
      { type: 'image', posY: 0.2 },
      'habits',
      css('ember'),
    ],
  ])('%s', (_, setting, typeId, shown) => {
    expect(resolveBanner('p', setting, typeId)).toEqual(shown)
  })

  it('shows its image at the chosen position', async () => {
    const src = await storeBannerImage('p', picture)
    expect(resolveBanner('p', { type: 'image', posY: 0.2 }, 'tasks')).toEqual({
      type: 'image',
      src,
      posY: 0.2,
    })
    // The type demands a position, hence the cast. Stored settings can lack one, and then the
    // image is centred at 0.5.
    expect(resolveBanner('p', { type: 'image' } as BannerSetting, 'tasks')).toMatchObject({ posY: 0.5 })
    // The longer edge is limited to 2400, so 4800 is halved and 1800 becomes 900 with it.
    expect(canvasSizes).toEqual([[900, 2400]])
  })
})

describe('banner images', () => {
  it('report why they cannot be stored', async () => {
    // The stubbed decoder accepts everything, so this refusal can't come from decoding.
    const text = new File(['x'], 'notes.txt', { type: 'text/plain' })
    await expect(storeBannerImage('p', text)).rejects.toThrow(
      'That file is not an image. Pick a JPG, PNG or WebP.',
    )
    fillStorage()
    await expect(storeBannerImage('p', picture)).rejects.toThrow(
      'Not enough local storage for this image. Remove a banner from another page, or use a smaller file.',
    )
  })

  it('are copied if there is one and enough room for it', async () => {
    expect(copyBannerImage('p', 'copy')).toBe(false)
    await storeBannerImage('p', picture)
    expect(copyBannerImage('p', 'copy')).toBe(true)
    // Removing the original shows that the copy is an entry of its own.
    clearBannerImage('p')
    expect([readBannerImage('p'), readBannerImage('copy')]).toEqual([null, 'data:image/jpeg;base64,sea'])

    fillStorage()
    expect(copyBannerImage('copy', 'third')).toBe(false)
    // A copy that fails for lack of room must leave its source as it was.
    expect(readBannerImage('copy')).toBe('data:image/jpeg;base64,sea')
  })
})
