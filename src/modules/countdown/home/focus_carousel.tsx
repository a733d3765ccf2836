import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { navigator } from '@/core/navigator';
import { SwipePager } from '@/widgets/swipe_pager';
import type { CountdownHomeController } from '../countdown_home_controller';
import { CountdownFocusCard, EmptyFocusCard } from './countdown_focus_card';
import styles from './focus_carousel.module.css';

/** What matters most, large and on top; an invitation while there is nothing. */
export const FocusCarousel = observer(({ controller }: { controller: CountdownHomeController }) => {
  const { focusCountdowns } = controller;
  const [chosen, setChosen] = useState(0);
  if (focusCountdowns.length === 0) {
    return (
      <div className={styles.single}>
        <EmptyFocusCard />
      </div>
    );
  }
  const index = Math.min(chosen, focusCountdowns.length - 1);
  const unpin = async (id: string, title: string) => {
    if (!(await controller.unpinCountdown(id))) return;
    navigator.snackbar('操作成功', `已取消置顶 ${title}`, { tone: 'success' });
  };
  return (
    <div className={styles.carousel}>
      <SwipePager index={index} onChanged={setChosen} isNarrow>
        {focusCountdowns.map((countdown) => (
          <CountdownFocusCard
            key={countdown.id}
            countdown={countdown}
            onTap={() => navigator.toNamed('/countdown/detail', { arguments: countdown })}
            onUnpin={() => void unpin(countdown.id, countdown.title)}
          />
        ))}
      </SwipePager>
      <div className={styles.dots}>
        {focusCountdowns.length > 1 &&
          focusCountdowns.map(({ id }, place) => <i key={id} data-current={place === index || undefined} />)}
      </div>
    </div>
  );
});
