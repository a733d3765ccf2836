/*
 * Shows the time of a note just saved, with a stack of tips that take turns in front. A tip and
 * the button for details both lead to `viewNoteDetail`, which puts the note in the place of this
 * page, while the other button closes all that lies above the home page. The tips share one index,
 * moved on by a timer, and it decides their places, which of them can be tapped and which dot is
 * lit. They differ in their words only: each opens the same note.
 */
import ArrowForward from '@mui/icons-material/ArrowForward';
import Check from '@mui/icons-material/Check';
import CheckCircleOutlined from '@mui/icons-material/CheckCircleOutlined';
import EditNote from '@mui/icons-material/EditNote';
import Link from '@mui/icons-material/Link';
import QuizOutlined from '@mui/icons-material/QuizOutlined';
import Schedule from '@mui/icons-material/Schedule';
import Button from '@mui/material/Button';
import { type CSSProperties, useEffect, useState } from 'react';
import { navigator, type PageDefinition, type PageHandle } from '@/core/navigator';
import type { NoteModel } from '@/models/note_model';
import { Haptics } from '@/platform/haptics';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { formatUpdateTime } from '../library/note_times';
import styles from './note_saved_success_page.module.css';

/**
 * The order is that of the turns. `text` is also the React key, so no two tips may share it, and
 * `color` serves both the tip and its dot.
 */
const tips = [
  {
    Icon: EditNote,
    text: '和AI一起完善、补充、拓展新知识',
    color: '#3498db',
    heading: '在笔记详情页中，您可以：',
    features: ['借助AI，添加更多关联知识', '插入图片、表格和试题', '编辑内容和布局'],
    action: '前往完善',
  },
  {
    Icon: Schedule,
    text: '设置复习计划，科学高效的复习',
    color: '#9b59b6',
    heading: '科学的复习计划可以：',
    features: ['按照艾宾浩斯遗忘曲线安排复习', '在最佳时间点提醒您回顾内容', '追踪知识点记忆巩固程度'],
    action: '设置计划',
  },
  {
    Icon: QuizOutlined,
    text: '和AI一起，生成Anki题卡，牢固掌握知识点',
    color: '#2ecc71',
    heading: '智能题目生成帮助您：',
    features: ['基于笔记内容创建测试题', '多种题型：选择、填空、简答等', '按照Anki模式强化知识练习'],
    action: '生成题目',
  },
  {
    Icon: Link,
    text: '关联相关笔记，建立知识网络',
    color: '#f39c12',
    heading: '知识网络可以帮助您：',
    features: ['发现知识点之间的联系', '构建完整的学科知识体系', '加深对概念的理解'],
    action: '建立关联',
  },
];

/**
 * Milliseconds that a tip stays in front.
 */
const turn = 3000;
/**
 * Milliseconds from the opening of the page to its haptic tap.
 */
const entrance = 800;

/** Confirms that a note is stored and says what can be done with it. */
function NoteSavedSuccessPage() {
  const page = usePage<'/note-saved-success'>();
  const { savedNote } = page.arguments;
  const haptics = useService(Haptics);
  useEffect(() => {
    const timer = setTimeout(() => haptics.tap(), entrance);
    // Whoever leaves sooner feels no tap on the next page.
    return () => clearTimeout(timer);
  }, [haptics]);
  const openNote = () => viewNoteDetail(page, savedNote);

  return (
    <div className={styles.page}>
      <main className={styles.content}>
        <header className={styles.header}>
          <Check className={styles.check} />
          <h1>笔记已保存</h1>
          <p>{formatUpdateTime(savedNote.updateTime)}</p>
        </header>
        <GuideTips onTap={openNote} />
      </main>
      <footer className={styles.actions}>
        <Button size="large" onClick={goBack}>
          返回首页
        </Button>
        <Button size="large" variant="contained" onClick={openNote}>
          查看详情
        </Button>
      </footer>
    </div>
  );
}

function GuideTips({ onTap }: { onTap: () => void }) {
  const haptics = useService(Haptics);
  // The tip in front. The others get their distance from it as `data-place`: if this is 3, tip 3
  // has (3 - 3 + 4) % 4 = 0, tip 0 has 1 and tip 2 has 3. Adding the length keeps the number from
  // being negative. All but the one at 0 are inert.
  const [current, setCurrent] = useState(0);
  useEffect(() => {
    // The effect runs once, so it must count from the index it is handed; `current` would stay 0
    // in here. After the last tip, (3 + 1) % 4 leads back to the first.
    const timer = setInterval(() => setCurrent((index) => (index + 1) % tips.length), turn);
    return () => clearInterval(timer);
  }, []);

  return (
    <section className={styles.tips}>
      <h2>接下来，您可以：</h2>
      <div className={styles.stack}>
        {tips.map(({ Icon, text, color, heading, features, action }, index) => (
          <button
            key={text}
            type="button"
            className={styles.tip}
            data-place={(index - current + tips.length) % tips.length}
            inert={index !== current}
            style={{ '--tip': color } as CSSProperties}
            onClick={() => {
              haptics.tap();
              onTap();
            }}
          >
            <span className={styles.lead}>
              <Icon />
              {text}
            </span>
            <span>{heading}</span>
            {features.map((feature) => (
              <span key={feature} className={styles.feature}>
                <CheckCircleOutlined />
                {feature}
              </span>
            ))}
            <span className={styles.action}>
              {action}
              <ArrowForward />
            </span>
          </button>
        ))}
      </div>
      <div className={styles.dots}>
        {tips.map(({ text, color }, index) => (
          <i key={text} style={index === current ? { width: 20, background: color } : undefined} />
        ))}
      </div>
    </section>
  );
}

/**
 * A note without an id can't be opened. Once the page has been replaced it is no longer open, so a
 * second tap doesn't open the note twice.
 */
function viewNoteDetail(page: PageHandle, { id }: NoteModel): void {
  if (id !== null && page.isOpen) navigator.toNamed('/note', { arguments: { noteId: id }, replace: page });
}

function goBack(): void {
  // The topmost home page, if there are several. Without one nothing is closed.
  const home = navigator.openPages('/').at(-1);
  if (!home) return;
  // `slice` makes a copy, so closing entries can't disturb the loop. From '/', '/notes' and this
  // page it takes the last two.
  for (const entry of navigator.entries.slice(navigator.entries.indexOf(home) + 1)) entry.close();
}

export const page: PageDefinition = { view: NoteSavedSuccessPage };
