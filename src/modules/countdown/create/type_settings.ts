import { type CountdownType, EmotionalCategory } from '@/models/countdown_type';

interface TypeSettings {
  /** Stands after "创建" in the bar. */
  readonly title: string;
  readonly placeholder: string;
  readonly mood: EmotionalCategory;
  readonly priority: number;
  /** Can come round every year, and does so unless the student says otherwise. */
  readonly isYearly: boolean;
}

const { anxiety, expectation, planning } = EmotionalCategory;

const settings = (
  title: string,
  placeholder: string,
  mood: EmotionalCategory,
  priority: number,
  isYearly = false,
): TypeSettings => ({ title, placeholder, mood, priority, isYearly });

/** What the create page knows of each type. */
export const typeSettings: Readonly<Record<CountdownType, TypeSettings>> = {
  exam: settings('考试倒数日', '如：期末考试、高考等', anxiety, 90),
  birthday: settings('生日倒数日', '如：妈妈生日、朋友生日等', expectation, 70, true),
  travel: settings('旅行倒数日', '如：三亚旅行、欧洲之旅等', expectation, 50),
  event: settings('活动倒数日', '如：演唱会、婚礼等', expectation, 60),
  deadline: settings('截止倒数日', '如：交作业截止、报名截止等', anxiety, 80),
  anniversary: settings('纪念日倒数日', '如：结婚纪念日、相识纪念日等', expectation, 40, true),
  holiday: settings('节日倒数日', '选择节日', expectation, 40, true),
  custom: settings('自定义倒数日', '输入标题', planning, 40),
};
