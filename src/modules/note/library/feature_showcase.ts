/** What a student who has no notes yet can look forward to. */
export const features = [
  {
    title: '智能笔记助手',
    description: '使用AI帮助你整理、补充和完善笔记内容，让学习更高效',
    tips: ['自动生成笔记摘要', '智能补充知识点', '一键整理知识结构'],
    color: '#3498DB',
  },
  {
    title: '科学记忆方法',
    description: '基于艾宾浩斯遗忘曲线，为你制定个性化复习计划',
    tips: ['定时提醒复习', '智能跟踪记忆曲线', '复习效果评估'],
    color: '#9B59B6',
  },
  {
    title: '智能题目生成',
    description: '根据笔记内容自动生成练习题，巩固知识点掌握',
    tips: ['多种题型自动生成', '针对性知识点测试', '错题智能归纳'],
    color: '#2ECC71',
  },
  {
    title: '知识图谱',
    description: '自动关联相似笔记，构建完整的知识体系',
    tips: ['可视化知识结构', '发现知识点关联', '填补知识盲点'],
    color: '#F39C12',
  },
  {
    title: '专注学习模式',
    description: '番茄时钟、勿扰模式，帮助你高效专注学习',
    tips: ['25分钟专注学习', '自动休息提醒', '学习数据可视化'],
    color: '#E74C3C',
  },
] as const;
