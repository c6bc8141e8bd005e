/** Where a tab keeps which sheet of a note it shows. */
export const sheetKey = (pageId: string, itemId: string) => `notes:${pageId}:${itemId}:sheet`
