/*
 * Draws a foldable panel of emoji buttons, grouped in sections. The frequent ones come from
 * EmojiService and the rest from the fixed lists. A tap hands the emoji to the caller and then
 * records it in the service, whose answer decides what the first section holds when the panel is
 * drawn again.
 */
import KeyboardArrowDown from '@mui/icons-material/KeyboardArrowDown';
import KeyboardArrowUp from '@mui/icons-material/KeyboardArrowUp';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { log } from '@/base/log';
import { EmojiService } from '@/core/emoji_service';
import { useService } from '../navigation/page_context';
import { defaultFrequentEmojis, emojiCategories } from './emoji_categories';
import styles from './emoji_picker_widget.module.css';

interface EmojiPickerProps {
  onEmojiSelected: (emoji: string) => void;
}

/** The panel below a text field: the student's own favourites first, then four fixed categories. */
export const EmojiPickerWidget = observer(({ onEmojiSelected }: EmojiPickerProps) => {
  const service = useService(EmojiService);
  const [showsAll, setShowsAll] = useState(true);
  const frequent = service.getFrequentEmojis();
  // A single recorded emoji is enough to push out all 30 defaults. The spread comes last so that
  // 常用 stays the first section, as Object.entries keeps the order of insertion.
  const categories = { 常用: frequent.length > 0 ? frequent : defaultFrequentEmojis, ...emojiCategories };

  const select = (emoji: string) => {
    // The caller comes first: if it throws, nothing is recorded.
    onEmojiSelected(emoji);
    service.recordEmojiUsed(emoji);
  };
  const toggle = () => {
    // Logs the mode being switched to, so it has to read showsAll as it was before the change.
    log(`切换表情显示模式: ${showsAll ? '精简' : '全部'}`);
    setShowsAll(!showsAll);
  };

  return (
    <div className={styles.panel} style={{ height: showsAll ? 300 : 200 }}>
      {Object.entries(categories).map(([name, emojis]) => {
        // Folded, 30 emojis become 21 or 14, and the line with the full number appears. A list
        // that is shorter than its limit stays whole and gets no such line.
        const shown = showsAll ? emojis : emojis.slice(0, name === '常用' ? 21 : 14);
        return (
          <section key={name} aria-label={name} className={styles.category}>
            <h3>{name}</h3>
            <div className={styles.grid}>
              {shown.map((emoji) => (
                <button key={emoji} type="button" onClick={() => select(emoji)}>
                  {emoji}
                </button>
              ))}
            </div>
            {shown.length < emojis.length && <p>查看全部{emojis.length}个表情 ›</p>}
          </section>
        );
      })}
      <button type="button" className={styles.toggle} onClick={toggle}>
        {showsAll ? '收起' : '查看全部表情'}
        {showsAll ? <KeyboardArrowUp /> : <KeyboardArrowDown />}
      </button>
    </div>
  );
});
