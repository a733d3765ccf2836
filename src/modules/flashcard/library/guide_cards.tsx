/*
 * Holds the fixed content of the guide: four cards, each with a title, a colour and ready-made
 * elements. The array is built once when the module loads, and nothing in it depends on a
 * controller or on the student's own cards. Two small components serve the cards: one draws a list
 * of statements, the other a still picture of the library with made-up rows.
 */
import CheckCircle from '@mui/icons-material/CheckCircle';
import FilterList from '@mui/icons-material/FilterList';
import QuestionAnswerOutlined from '@mui/icons-material/QuestionAnswerOutlined';
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked';
import TipsAndUpdatesOutlined from '@mui/icons-material/TipsAndUpdatesOutlined';
import type { ShowcaseCard } from '@/widgets/showcase';
import { textIn } from '@/widgets/theme/color_utils';
import styles from './guide_cards.module.css';

/**
 * Must stand above the array, which reads it while the module loads; a const declared further down
 * would throw there. The components below may follow the array, because function declarations are
 * hoisted.
 */
const purple = '#9b59b6';

/** What the guide of an empty library explains. */
export const guideCards: readonly ShowcaseCard[] = [
  {
    title: '什么是题卡？',
    color: '#3498db',
    content: (
      <div className={styles.content}>
        <Features texts={['题卡是帮助你记忆和理解知识的问答卡片']} />
        <div className={styles.sample}>
          <strong>
            <QuestionAnswerOutlined />
            题卡主要内容和形式
          </strong>
          <hr />
          <em>AI自动生成的题卡，涵盖关键知识点，形成问答题、选择题、填空题等，帮助你全面的测试和掌握所学知识</em>
        </div>
        <div className={styles.tip}>
          <TipsAndUpdatesOutlined />
          题卡采用科学的间隔复习原理，帮助你快速和长久的记忆知识点
        </div>
      </div>
    ),
  },
  {
    title: '如何生成题卡？',
    color: '#2ecc71',
    content: (
      <div className={styles.content}>
        <ol className={styles.steps}>
          <li>点开笔记，点击底部"Anki题卡"按钮</li>
          <li>选择"生成题卡"，并选择需要的题型</li>
          <li>检查生成的题卡，保存后即可使用</li>
        </ol>
        <Features texts={['AI会自动从你的笔记中提取关键知识点', '你可以编辑、删除不需要的题卡']} />
      </div>
    ),
  },
  {
    title: '如何管理题库？',
    color: purple,
    content: (
      <div className={styles.content}>
        <Features
          texts={[
            '题库中存放你所有的题卡',
            '可以按学科、题型筛选和搜索题卡',
            '长按题卡可以进行批量操作',
            '查看每张题卡的复习情况和记忆状态',
          ]}
        />
        <LibraryPreview />
        <em className={styles.hint}>👆 上下滑动查看更多筛选功能</em>
      </div>
    ),
  },
  {
    title: '如何复习与测试？',
    color: '#f39c12',
    content: (
      <div className={styles.content}>
        <Features
          texts={['从题库中选择题卡开始测试', '按照艾宾浩斯遗忘曲线安排复习', '系统会追踪你的答题情况，优化复习计划']}
        />
      </div>
    ),
  },
];

/**
 * The text itself is the key, so the texts of one list must differ from each other.
 */
function Features({ texts }: { texts: readonly string[] }) {
  return (
    <ul className={styles.features}>
      {texts.map((text) => (
        <li key={text}>{text}</li>
      ))}
    </ul>
  );
}

/**
 * Read only when the preview is drawn, so it may stand below the array of cards. A row without
 * isDone counts as not done: the first row gets the check mark, the other two the empty circle.
 * The question is the key and must be unique.
 */
const sampleRows = [
  { question: '牛顿第二定律的公式是什么？', age: '昨天', isDone: true },
  { question: '光的折射率与什么因素有关？', age: '3天前' },
  { question: '力的作用是相互的，这是哪条定律？', age: '一周前' },
];

/**
 * A picture only: filters and rows have no handlers, so a tap on them changes nothing. The subject
 * shares its purple with the card of the guide that it stands in.
 */
function LibraryPreview() {
  return (
    <div className={styles.preview}>
      <div className={styles.filters}>
        <FilterList />
        筛选
        <span style={{ color: textIn(purple) }}>物理</span>
        <span style={{ color: textIn('#2ecc71') }}>选择题</span>
      </div>
      {sampleRows.map(({ question, age, isDone }) => (
        <div key={question} className={styles.row}>
          {isDone ? <CheckCircle /> : <RadioButtonUnchecked color="disabled" />}
          <span>{question}</span>
          {age}
        </div>
      ))}
    </div>
  );
}
