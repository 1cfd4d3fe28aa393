import { reportContent } from '@/shared/report/contentReport'

export const reportStory = (id: string, title: string): Promise<boolean> =>
  reportContent({
    kind: 'story',
    id,
    subject: title ? `举报故事「${title}」` : '举报故事',
    unavailable: '当前版本暂不支持举报故事，请在「设置-联系我们」反馈',
  })
