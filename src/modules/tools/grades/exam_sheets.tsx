/*
 * Opens the sheets in which a student sets the type and day of an exam and the full score of a
 * subject. Each is opened through the navigator and writes to the GradeInputController it was
 * given. A type or day is taken as soon as it is chosen, and the sheet closes; a full score waits
 * in the sheet until it is confirmed.
 */
import Circle from '@mui/icons-material/Circle';
import { useState } from 'react';
import { clock } from '@/base/clock';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { ExamTypes } from '@/models/exam_type';
import { CardStack, ListCard, ListItem } from '@/widgets/list_card';
import { MonthCalendar } from '@/widgets/month_calendar';
import { SheetActions } from '@/widgets/sheet_actions';
import { SheetHeader } from '@/widgets/sheet_header';
import { WheelPicker } from '@/widgets/wheel_picker';
import type { GradeInputController } from './grade_input_controller';
import { examTypeColors } from './score_colors';

/**
 * 5, 10 and so on up to 150, which is also the highest score that the input controller lets
 * through.
 */
const fullScores = Array.from({ length: 30 }, (_, index) => (index + 1) * 5);
/**
 * Months count from 0, so this is the first of January, at local midnight.
 */
const firstDay = new Date(2020, 0, 1);
const lastDay = new Date(2030, 0, 1);

export function chooseExamType(input: GradeInputController): void {
  const title = '选择考试类型';
  navigator.sheet(
    (sheet) => (
      <>
        <SheetHeader title={title} sheet={sheet} />
        <CardStack>
          <ListCard>
            {ExamTypes.all.map((type) => (
              <ListItem
                key={type}
                icon={<Circle style={{ color: examTypeColors[type] }} />}
                title={ExamTypes.label(type)}
                isOn={type === input.typed.examType}
                onTap={() => {
                  input.setExamType(type);
                  sheet.close();
                }}
              />
            ))}
          </ListCard>
        </CardStack>
      </>
    ),
    { label: title },
  );
}

/**
 * The time T00:00 makes the text a local date. Without it, the day would be read as UTC and could
 * appear as the day before.
 */
export function chooseExamDate(input: GradeInputController): void {
  const title = '选择日期';
  // After the last day has passed, the present takes its place as the limit, so today can still be
  // chosen.
  const now = clock.now();
  navigator.sheet(
    (sheet) => (
      <>
        <SheetHeader title={title} sheet={sheet} />
        <MonthCalendar
          value={new Date(`${input.examDay}T00:00`)}
          minDate={firstDay}
          maxDate={now > lastDay ? now : lastDay}
          onChange={(day: Date | null, progress) => {
            // A year was chosen, and its day comes next.
            if (!day || progress !== 'finish') return;
            input.setExamDay(day);
            sheet.close();
          }}
        />
      </>
    ),
    { label: title },
  );
}

/**
 * A full score belongs to a subject, so without a selected one there is only a hint and no sheet.
 */
export function chooseFullScore(input: GradeInputController): void {
  if (!input.selectedSubject) {
    navigator.snackbar('提示', '请先选择学科');
    return;
  }
  navigator.sheet((sheet) => <FullScoreSheet input={input} sheet={sheet} />, { label: '设置满分' });
}

function FullScoreSheet({ input, sheet }: { input: GradeInputController; sheet: OverlayHandle }) {
  // Read from the controller when the sheet is first drawn. Turning the wheel changes this copy
  // alone, and leaving without confirming changes nothing.
  const [fullScore, setFullScore] = useState(input.currentFullScore);
  const confirm = () => {
    // Scores already typed aren't touched by a lower value; the controller sorts out those above
    // it when saving.
    input.setCurrentFullScore(fullScore);
    sheet.close();
  };
  return (
    <>
      <SheetHeader title="设置满分" sheet={sheet} />
      <WheelPicker items={fullScores} value={fullScore} onChange={setFullScore} label="满分" />
      <SheetActions sheet={sheet} onConfirm={confirm} />
    </>
  );
}
