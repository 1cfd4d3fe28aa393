import type { Persona } from './records'

/** The personas of the first sample account. */
export const PERSONAS: readonly Persona[] = [
  {
    id: '61001',
    title: '现实中的我',
    persona_name: '阿遥',
    persona_sex: 'female',
    persona_prompt: '插画师，一个人住在海边的城市。怕打雷，喜欢走很远的路去买一杯豆浆。',
    poke_text: '敲了敲你的窗',
    is_active: true,
  },
  {
    id: '61002',
    title: '校园设定',
    persona_name: '林知遥',
    persona_sex: '女',
    persona_prompt: '刚转来的大二学生，念数学，总坐在靠窗最后一排，不爱说话。',
    poke_text: '',
    is_active: false,
  },
  {
    id: '61003',
    title: '江湖客',
    persona_name: '沈无归',
    persona_sex: 'other',
    persona_prompt: '退隐的镖师，如今在渡口开一间小酒馆，谁问起从前都只笑笑。',
    poke_text: '把酒碗推了过来',
    is_active: false,
  },
]
