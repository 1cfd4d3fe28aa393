/** "10+": how many there are of something that comes page by page, while there may be more. */
export const countLoaded = (count: number, hasMore: boolean): string => `${count}${hasMore ? '+' : ''}`
