/*
 * Shows the fields of one countdown to make or edit and passes what is typed or tapped on to a
 * `CountdownForm`, which owns the typed values, the draft and the saving. `createPage` puts that
 * form into the registry, the page component takes it out again, and both components are
 * observers, so they redraw when the form changes. Neither keeps state of its own. A save ends in
 * closing the page with the stored id, or leaves it open when nothing was stored.
 */
import Button from '@mui/material/Button';
import FormControlLabel from '@mui/material/FormControlLabel';
import Switch from '@mui/material/Switch';
import TextField from '@mui/material/TextField';
import { observer } from 'mobx-react-lite';
import { navigator, type PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { shortTitle } from '@/models/countdown_model';
import { CountdownType, typeLooks } from '@/models/countdown_type';
import { isForWord } from '@/platform/composed_word';
import { Haptics } from '@/platform/haptics';
import { AppPage } from '@/widgets/app_page';
import { DraftNotice } from '@/widgets/draft_notice';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { CountdownHomeController } from '../countdown_home_controller';
import { chooseReminder } from '../reminders/reminder_picker';
import { typeColor } from '../type_color';
import { CountdownForm, type CreateArguments, type CreatePageHandle } from './countdown_form';
import styles from './create_page.module.css';
import { DatePickerWidget } from './date_picker_widget';
import { HolidayPickerWidget } from './holiday_picker_widget';
import { ReminderListWidget } from './reminder_list_widget';
import { typeSettings } from './type_settings';

/** Makes a countdown of one type, or changes one. */
const CountdownCreatePage = observer(() => {
  const page = usePage() as CreatePageHandle;
  const form = useService(CountdownForm);
  // `type` and `countdown` stay fixed for the life of a form; of these three only `isSaving` can
  // change and bring a redraw.
  const { type, countdown, isSaving } = form;
  const { color } = typeLooks[type];

  const save = async () => {
    const id = await form.save();
    // Null stands for a save that was not possible or did not succeed. The page then stays open
    // with what was typed.
    if (id === null) return;
    page.close(id);
    // `form.countdown` is what the page was opened with, so it is still null after a new one has
    // been stored. An edit closes without this.
    if (!countdown) celebrate(shortTitle(form.typed), color);
  };
  return (
    <AppPage
      title={countdown ? '编辑倒数日' : `创建${typeSettings[type].title}`}
      below={<DraftNotice draft={form.draft} onSwitch={form.show} />}
      footer={
        <div {...typeColor(color)}>
          <div className={styles.footer}>
            <Button
              variant="contained"
              fullWidth
              disabled={!form.canSave}
              loading={isSaving}
              onClick={() => void save()}
            >
              {countdown ? '保存修改' : '创建倒数日'}
            </Button>
          </div>
        </div>
      }
    >
      <div {...typeColor(color)}>
        <div className={styles.form}>
          <Fields form={form} />
        </div>
      </div>
    </AppPage>
  );
});

/**
 * An observer of its own: a keystroke replaces `typed` and redraws the fields, while the button
 * outside follows `canSave`, which a longer title leaves as it is.
 */
const Fields = observer(({ form }: { form: CountdownForm }) => {
  // `targetDate` is null just for a new holiday that is still to be chosen. The date picker is
  // drawn for the other types alone, so `targetDate!` holds there.
  const { type, typed, targetDate } = form;
  const { placeholder, isYearly } = typeSettings[type];
  const addReminder = async () => {
    const reminder = await chooseReminder(typeLooks[type].color);
    // Without a chosen reminder the list stays as it is.
    if (reminder) form.addReminder(reminder);
  };
  return (
    <>
      <section>
        <h2 className={styles.label}>
          标题<i aria-hidden>*</i>
        </h2>
        <TextField
          fullWidth
          placeholder={placeholder}
          value={typed.title}
          onChange={({ target }) => form.setTitle(target.value)}
          onKeyDown={({ key, target, nativeEvent }) => {
            // Enter can also confirm a word in an input method; that press must not take the focus
            // away.
            if (key === 'Enter' && !isForWord(nativeEvent)) (target as HTMLElement).blur();
          }}
          slotProps={{ htmlInput: { 'aria-label': '标题', enterKeyHint: 'done' } }}
        />
      </section>
      {type === CountdownType.holiday ? (
        <section>
          <h2 className={styles.label}>选择节日</h2>
          <HolidayPickerWidget
            holidays={form.holidays}
            chosen={form.chosenHoliday}
            onHolidaySelected={form.chooseHoliday}
          />
        </section>
      ) : (
        <section>
          <h2 className={styles.label}>选择日期</h2>
          <div className={styles.card}>
            <DatePickerWidget date={targetDate!} earliest={form.earliest} onDateChanged={form.setDay} />
          </div>
        </section>
      )}
      {isYearly && (
        <div className={styles.yearly}>
          <FormControlLabel
            label="每年重复"
            labelPlacement="start"
            control={
              <Switch checked={typed.isRecurring} onChange={({ target }) => form.setRecurring(target.checked)} />
            }
          />
        </div>
      )}
      <ReminderListWidget reminders={form.reminders} onRemove={form.removeReminder} onAdd={() => void addReminder()} />
    </>
  );
});

function celebrate(title: string, color: string): void {
  const haptics = registry.find(Haptics);
  haptics.tap();
  // The second tap may come after the page has closed, so it uses nothing of the page.
  setTimeout(() => haptics.tap('selection'), 100);
  navigator.snackbar('创建成功！', `${title} 已添加到倒数日列表`, { duration: 2000, look: { color, icon: null } });
}

export const createPage = (given: CreateArguments): PageDefinition<CreatePageHandle> => ({
  view: CountdownCreatePage,
  // Has to run before the view, which finds the form with `useService`. The home controller must
  // be registered by then, as `registerCountdownServices` does.
  binding: () => {
    registry.put(CountdownForm, new CountdownForm(given, registry.find(CountdownHomeController)));
  },
});
