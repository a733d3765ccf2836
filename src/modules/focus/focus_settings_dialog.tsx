/*
 * Lets the student set the daily target and whether the countdown clock is shown, beside the
 * statistics of today. The dialog copies the stored values into its own state and edits only the
 * copies, while the statistics hold the controller's minutes against the target that is still
 * unsaved. Saving goes to the controller first and to the preference only after that has
 * succeeded. A failure is reported and leaves the dialog open with its values for another try.
 */
import Button from '@mui/material/Button';
import Divider from '@mui/material/Divider';
import FormControlLabel from '@mui/material/FormControlLabel';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { wholePercent } from '@/base/whole_percent';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { PreferencesController } from '@/core/preferences_controller';
import { registry } from '@/core/registry';
import { tellFailure } from '@/core/tell_failure';
import { DialogHeader } from '@/widgets/dialogs';
import { useService } from '@/widgets/navigation/page_context';
import { FocusAssistantController } from './focus_assistant_controller';
import styles from './focus_settings_dialog.module.css';
import { FloatingFocusTimer } from './timer/floating_focus_timer';

const title = '专注助手设置';

export async function showFocusSettings(): Promise<void> {
  // Must come first: the initial values of the fields are taken once, on the first render, and a
  // target loaded later would not reach them. If loading fails, no dialog opens and the returned
  // promise rejects.
  await registry.find(FocusAssistantController).load();
  navigator.dialog((dialog) => <FocusSettings dialog={dialog} />, { label: title });
}

/** Nothing is stored before the student saves. */
function FocusSettings({ dialog }: { dialog: OverlayHandle }) {
  const focus = useService(FocusAssistantController);
  const preferences = useService(PreferencesController);
  const [isDialShown, setDialShown] = useState(() => preferences.getBoolSetting());
  // A target of 125 minutes fills the two fields with 2 and 5.
  const [hours, setHours] = useState(() => Math.trunc(focus.dailyTarget / 60));
  const [minutes, setMinutes] = useState(() => focus.dailyTarget % 60);
  const [isSaving, setSaving] = useState(false);
  // The lists end at 23 and 59, so this lies between 0 and 1439.
  const total = hours * 60 + minutes;

  const save = async () => {
    // Makes the fields inert until the target is stored, so what is saved stays what is shown.
    // Only a failure takes it back, since success closes the dialog.
    setSaving(true);
    try {
      await focus.setDailyTarget(total);
    } catch (error) {
      tellFailure(title, '保存失败: ', error);
      setSaving(false);
      return;
    }
    preferences.setBoolSetting(isDialShown);
    // Called also when the switch was on before, so `show` has to bear being repeated while a
    // clock is there.
    if (isDialShown) FloatingFocusTimer.show();
    dialog.close();
  };
  return (
    <div className={styles.dialog}>
      <DialogHeader title={title} dialog={dialog} />
      <div className={styles.settings} inert={isSaving}>
        <FormControlLabel
          className={styles.switch}
          labelPlacement="start"
          label={
            <>
              显示倒计时表盘
              <small>关闭后仅在最后1分钟显示</small>
            </>
          }
          control={<Switch checked={isDialShown} onChange={(_event, isOn) => setDialShown(isOn)} />}
        />
        <Divider />
        <div className={styles.target}>
          <h3>每日专注目标</h3>
          <NumberField label="小时" count={24} value={hours} onChange={setHours} />
          <NumberField label="分钟" count={60} value={minutes} onChange={setMinutes} />
        </div>
        <Divider />
        <Today focus={focus} target={total} />
      </div>
      <footer>
        <Button onClick={() => dialog.close()}>取消</Button>
        <Button variant="contained" loading={isSaving} onClick={() => void save()}>
          保存
        </Button>
      </footer>
    </div>
  );
}

interface NumberFieldProps {
  label: string;
  /**
   * The choices run from 0 to one less than this: 24 gives 0 to 23.
   */
  count: number;
  value: number;
  onChange: (value: number) => void;
}

/** Opens the phone's own list. */
function NumberField({ label, count, value, onChange }: NumberFieldProps) {
  // The native list hands its value back as a string, hence the `Number` around it; `hours * 60 +
  // minutes` relies on numbers.
  return (
    <TextField
      select
      size="small"
      label={label}
      value={value}
      onChange={(event) => onChange(Number(event.target.value))}
      slotProps={{ select: { native: true } }}
    >
      {Array.from({ length: count }, (_, number) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the number is all there is
        <option key={number} value={number}>
          {number}
        </option>
      ))}
    </TextField>
  );
}

/**
 * Has an `observer` of its own, so that new minutes can render it again without the dialog around
 * it.
 */
const Today = observer(({ focus, target }: { focus: FocusAssistantController; target: number }) => {
  const { minutesToday } = focus;
  // A target of 0 counts as no progress instead of dividing by zero. At 150 of 120 minutes the
  // ratio is 1.25: the bar stops at its full width, while the text is made from the uncapped
  // ratio.
  const ratio = target > 0 ? minutesToday / target : 0;
  const percent = `${wholePercent(ratio)}%`;
  return (
    <div className={styles.today}>
      <h3>今日专注统计</h3>
      <div className={styles.bar}>
        <div style={{ width: `${Math.min(1, ratio) * 100}%` }} />
        <span>{percent}</span>
      </div>
      <p>
        <span>已专注 {minutesToday} 分钟</span>
        <span>目标 {target} 分钟</span>
      </p>
    </div>
  );
});
