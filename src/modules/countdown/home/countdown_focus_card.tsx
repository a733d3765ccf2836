/*
 * Draws the large cards at the top of the countdown list, one for a countdown in focus and one for
 * when there is none. Both share the decoration and a gradient passed to the stylesheet as two
 * custom properties. Opening and unpinning are left to the callbacks of whoever places the card.
 */
import PushPin from '@mui/icons-material/PushPin';
import IconButton from '@mui/material/IconButton';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { today } from '@/core/today';
import { CalendarService } from '@/models/calendar_service';
import type { CountdownModel } from '@/models/countdown_model';
import { CalendarType } from '@/models/countdown_type';
import styles from './countdown_focus_card.module.css';

interface CountdownFocusCardProps {
  countdown: CountdownModel;
  onTap: () => void;
  onUnpin: () => void;
}

/**
 * Start and end colour for each emotional category, used where the countdown has no colour of its
 * own. A category without an entry would break the destructuring in gradientOf.
 */
const moods = {
  anxiety: ['#FF6B6B', '#EE5A24'],
  expectation: ['#4ECDC4', '#44A08D'],
  planning: ['#667EEA', '#764BA2'],
} as const;

/** A countdown in focus: a large number on a coloured card. */
export const CountdownFocusCard = observer(({ countdown, onTap, onUnpin }: CountdownFocusCardProps) => {
  // MobX tracks what an observer reads while drawing. This read ties the card to the current day,
  // so that the number of days doesn't stay at yesterday's.
  void today.key;
  const { title, daysRemaining, isExpired, isPinned } = countdown;
  return (
    <div className={styles.card} style={gradientOf(countdown)}>
      <Decoration />
      <button type="button" className={styles.content} onClick={onTap}>
        <span className={styles.head}>
          <span className={styles.name}>
            距离{title}
            {!isExpired && '还有'}
          </span>
          {isExpired && <small>已过期</small>}
        </span>
        <span className={styles.days}>
          <strong>{Math.abs(daysRemaining)}</strong>天
        </span>
        <span className={styles.date}>{formatTargetDateWithCalendar(countdown)}</span>
      </button>
      {isPinned && (
        <IconButton className={styles.pin} color="inherit" aria-label={`取消置顶 ${title}`} onClick={onUnpin}>
          <PushPin />
        </IconButton>
      )}
    </div>
  );
});

/** Stands where the student has nothing to wait for yet. */
export const EmptyFocusCard = () => (
  <div className={styles.card} style={gradient('#667EEA', '#764BA2')}>
    <Decoration />
    <div className={styles.content}>
      <p className={styles.invitation}>
        让时间可见
        <br />
        让等待有意义
      </p>
      <span className={styles.date}>💬 点击添加按钮，记录重要时刻</span>
    </div>
  </div>
);

const Decoration = () => (
  <div className={styles.decoration} aria-hidden>
    <i />
    <i />
    <i />
    <i />
  </div>
);

/**
 * The cast is needed because CSSProperties doesn't know custom properties.
 */
const gradient = (from: string, to: string) => ({ '--from': from, '--to': to }) as CSSProperties;

function gradientOf(countdown: CountdownModel): CSSProperties {
  const own = countdown.customColor && countdown.getCategoryColor();
  // CC is appended as the alpha of a hex colour, so #3B82F6 runs to #3B82F6CC, the same blue at 80
  // percent. This needs a colour in the form of six hex digits.
  const [from, to] = own ? [own, `${own}CC`] : moods[countdown.emotionalCategory];
  return gradient(from, to);
}

/** "2027年 2月6日 周六 农历正月初一" */
function formatTargetDateWithCalendar({ actualTargetDate: date, calendarType }: CountdownModel): string {
  // getDay counts from Sunday as 0, which is why the string starts with 日. For 6 February 2027 it
  // gives 6 and so 六, and getMonth gives 1, hence the added one below.
  const weekday = '日一二三四五六'[date.getDay()];
  const text = `${date.getFullYear()}年 ${date.getMonth() + 1}月${date.getDate()}日 周${weekday}`;
  return calendarType === CalendarType.lunar ? `${text} ${CalendarService.formatLunarDay(date)}` : text;
}
