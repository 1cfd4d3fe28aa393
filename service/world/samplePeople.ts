/**
 * What signing in by phone leads to: …01 one account, …02 several, …03 a banned one, …04 none yet, …05 an account that
 * must bind a number first, …06 as many accounts as a number may have. Everybody with a number has the same password.
 */
export interface PersonSketch {
  id: string
  name: string
  introduction: string
  gender: '男' | '女' | '保密'
  phone?: string
  isBanned?: boolean
  energy?: number
  blocks?: string[]
  /** The frame around the picture, by its id. */
  frame?: string
  /** The code of the title that is worn. */
  title?: string
}

export const PEOPLE: PersonSketch[] = [
  {
    id: '20001',
    name: '晚风有信',
    gender: '女',
    phone: '13800000001',
    energy: 1280,
    frame: 'stardust_halo',
    // only people without posts and agents, which she would no longer see
    blocks: ['20051', '20063', '20099'],
    introduction: '在海边写故事的人。更新随缘，回信必到。',
  },
  {
    id: '20002',
    name: '青梧',
    title: 'daily_champion',
    gender: '保密',
    frame: 'moon_ribbon',
    introduction: '夜里画画，白天睡觉。',
  },
  { id: '20003', name: '一颗慢星星', gender: '女', introduction: '慢慢写，慢慢亮。' },
  { id: '20004', name: '半盏茶', gender: '男', frame: 'lucky_clover', introduction: '写江湖，也写江湖里的一碗面。' },
  { id: '20005', name: '雾里看鲸', gender: '女', introduction: '悬疑爱好者，怕鬼。' },
  { id: '20006', name: '十二点的猫', gender: '保密', frame: 'cat_paw_milk', introduction: '猫的秘书。' },
  {
    id: '20007',
    name: '南山南',
    title: 'veteran_player',
    gender: '男',
    introduction: '高中语文老师，放学后是造梦的人。',
  },
  { id: '20008', name: '桃子汽水', gender: '女', frame: 'cherry_soda', introduction: '甜的，冒泡的。' },
  { id: '20009', name: '老船长', gender: '男', introduction: '跑过二十年船，现在只在故事里出海。' },
  { id: '20010', name: '柠檬不酸', gender: '女', introduction: '慢慢写的作者，请多指教～' },
  { id: '20011', name: '月亮打烊了', gender: '女', frame: 'stardust_halo', introduction: '失眠患者互助会会长。' },
  { id: '20012', name: '代码与诗', gender: '男', introduction: '写代码养活诗。' },
  { id: '20021', name: '小舟', gender: '男', phone: '13800000002', energy: 360, introduction: '随波逐流中。' },
  { id: '20022', name: '小舟的备用号', gender: '男', phone: '13800000002', isBanned: true, introduction: '' },
  {
    id: '20023',
    name: '江上数峰青',
    gender: '保密',
    phone: '13800000002',
    energy: 905,
    introduction: '写古风的那个号。',
  },
  { id: '20031', name: '已封禁的人', gender: '保密', phone: '13800000003', isBanned: true, introduction: '' },
  { id: '20051', name: '游客1051', gender: '保密', energy: 50, introduction: '' },
  { id: '20061', name: '三号线乘客', gender: '男', phone: '13800000006', introduction: '' },
  { id: '20062', name: '三号线乘客二号', gender: '男', phone: '13800000006', introduction: '' },
  { id: '20063', name: '三号线乘客三号', gender: '男', phone: '13800000006', introduction: '' },
  { id: '20000', name: '澜汀小助手', gender: '保密', introduction: '澜汀的官方账号。有事先来问我。' },
]
