/*
 * Builds the sheet in which a reminder is put together from three wheels: days before, hour and
 * minute. The wheels write to local state only, and a ReminderModel comes into being when the
 * student confirms. Closing the sheet with that model hands it to whoever awaits chooseReminder;
 * nothing is stored here.
 */
import { useState } from 'react';
import { twoDigits } from '@/base/time_texts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { ReminderModel } from '@/models/reminder_model';
import { SheetActions } from '@/widgets/sheet_actions';
import { SheetHeader } from '@/widgets/sheet_header';
import { typeColor } from '../type_color';
import { WheelColumn, WheelColumns } from '../wheel_column';
import { formatDaysBefore } from './days_before';

const title = '设置提醒时间';
/**
 * From 0, the day itself, to 30 days before.
 */
const daysBefore = Array.from({ length: 31 }, (_, index) => index);
/** The last one is 0 o'clock of the next day. */
const hours = Array.from({ length: 24 }, (_, index) => index + 1);
/**
 * Steps of five minutes, from 0 to 55.
 */
const minutes = Array.from({ length: 12 }, (_, index) => index * 5);

/** Lets the student choose a time on wheels, in the colour of the countdown. */
export function chooseReminder(color: string): Promise<ReminderModel | undefined> {
  // The promise settles when the sheet closes, with undefined where no reminder was chosen, so
  // callers must expect that.
  return navigator.sheet<ReminderModel>((sheet) => <ReminderPicker color={color} sheet={sheet} />, { label: title })
    .result;
}

function ReminderPicker({ color, sheet }: { color: string; sheet: OverlayHandle<ReminderModel> }) {
  // One day before at 9:00 is the start. Each starting value has to be among the items of its
  // wheel.
  const [days, setDays] = useState(1);
  const [hour, setHour] = useState(9);
  const [minute, setMinute] = useState(0);
  return (
    <div {...typeColor(color)}>
      <SheetHeader title={title} sheet={sheet} />
      <WheelColumns>
        <WheelColumn label="提醒时间" isWide items={daysBefore} value={days} onChange={setDays}>
          {formatDaysBefore}
        </WheelColumn>
        <WheelColumn label="时" items={hours} value={hour} onChange={setHour}>
          {(hour) => `${hour}点`}
        </WheelColumn>
        <WheelColumn label="分" items={minutes} value={minute} onChange={setMinute}>
          {(minute) => `${twoDigits(minute)}分`}
        </WheelColumn>
      </WheelColumns>
      <SheetActions sheet={sheet} onConfirm={() => sheet.close(new ReminderModel(days, { hour, minute }))} />
    </div>
  );
}
