/*
 * Draws one countdown as a button with its icon, title, date, type and remaining days. A tap opens
 * the detail page and passes the whole model along, which that route accepts as well as a bare id.
 */
import Cake from '@mui/icons-material/Cake';
import Celebration from '@mui/icons-material/Celebration';
import Event from '@mui/icons-material/Event';
import EventNote from '@mui/icons-material/EventNote';
import Favorite from '@mui/icons-material/Favorite';
import Flight from '@mui/icons-material/Flight';
import Schedule from '@mui/icons-material/Schedule';
import School from '@mui/icons-material/School';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { navigator } from '@/core/navigator';
import { today } from '@/core/today';
import type { CountdownModel } from '@/models/countdown_model';
import { typeLooks } from '@/models/countdown_type';
import styles from './countdown_list_item.module.css';

/**
 * Keyed by the values of the countdown's type. A new type needs an entry here, or its row has no
 * component to draw.
 */
const icons = {
  exam: School,
  birthday: Cake,
  travel: Flight,
  event: Event,
  deadline: Schedule,
  anniversary: Favorite,
  holiday: Celebration,
  custom: EventNote,
};

/** A row of the list: what the student waits for, and how long. */
export const CountdownListItem = observer(({ countdown }: { countdown: CountdownModel }) => {
  // The value isn't used, but reading it makes the observer draw again when the day changes, and
  // with it the remaining days.
  void today.key;
  // The capital letter matters: JSX takes a lower-case name for an HTML element.
  const Icon = icons[countdown.type];
  return (
    <button
      type="button"
      className={styles.item}
      style={{ '--type': countdown.getCategoryColor() } as CSSProperties}
      onClick={() => navigator.toNamed('/countdown/detail', { arguments: countdown })}
    >
      <span className={styles.icon}>
        <Icon />
      </span>
      <span className={styles.main}>
        <strong translate="no" className={styles.title}>
          {countdown.title}
        </strong>
        <span className={styles.date}>
          {countdown.formattedTargetDate}
          <span className={styles.type}>{typeLooks[countdown.type].name}</span>
        </span>
      </span>
      <span className={styles.days}>
        <strong>{countdown.daysRemaining}</strong>天
      </span>
    </button>
  );
});
