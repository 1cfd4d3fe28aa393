/** "10+": the number of items in a list that loads page by page, when there may be more. */
export const countLoaded = (count: number, hasMore: boolean): string => `${count}${hasMore ? '+' : ''}`
