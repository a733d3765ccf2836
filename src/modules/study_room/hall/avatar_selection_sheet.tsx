/*
 * Shows a sheet with the preset emojis by category and gives the chosen one back through the
 * sheet's handle. The choice lives in the selector's own state until it is confirmed; nothing is
 * stored here.
 */
import Face from '@mui/icons-material/Face';
import { useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { registry } from '@/core/registry';
import { AvatarModel, AvatarType } from '@/models/avatar_model';
import { Haptics } from '@/platform/haptics';
import { SheetActions } from '@/widgets/sheet_actions';
import { SheetHeader } from '@/widgets/sheet_header';
import { AvatarPresets } from '../service/avatar_presets';
import styles from './avatar_selection_sheet.module.css';

/** Lets the student pick another avatar than the present one. Whoever asks stores it. */
export function openAvatarSelection(current: AvatarModel): OverlayHandle<AvatarModel> {
  // The caller gets the handle at once and awaits its result, which is the model passed to close.
  return navigator.sheet<AvatarModel>((sheet) => <AvatarSelector current={current} sheet={sheet} />, {
    label: '选择头像',
  });
}

function AvatarSelector({ current, sheet }: { current: AvatarModel; sheet: OverlayHandle<AvatarModel> }) {
  // An avatar of another type has no emoji to mark, so nothing is pressed at first and the first
  // emoji chosen can be confirmed.
  const initial = current.type === AvatarType.emoji ? current.value : null;
  const [selected, setSelected] = useState(initial);
  const select = (emoji: string) => {
    registry.find(Haptics).tap('selection');
    setSelected(emoji);
  };
  // selected cannot be null here: the button stays disabled while selected equals initial, and
  // once an emoji is chosen, select never sets null again. Going back to the initial emoji
  // disables the button once more.
  const confirm = () => sheet.close(new AvatarModel(AvatarType.emoji, selected!));
  return (
    <div className={styles.panel}>
      <SheetHeader icon={<Face />} title="选择头像" sheet={sheet} />
      <div className={styles.avatars}>
        {AvatarPresets.getEmojiCategories().map((category) => (
          <section key={category}>
            <h3>{AvatarPresets.getCategoryDisplayName(category)}</h3>
            <div className={styles.grid}>
              {AvatarPresets.getEmojiAvatarsByCategory(category).map(({ value }) => (
                <button key={value} type="button" aria-pressed={value === selected} onClick={() => select(value)}>
                  {value}
                </button>
              ))}
            </div>
          </section>
        ))}
      </div>
      <SheetActions sheet={sheet} confirmLabel="确认选择" disabled={selected === initial} onConfirm={confirm} />
    </div>
  );
}
