/*
 * Shows the page on which the scores of one exam are typed. The binding at the end creates the
 * GradeInputController and registers it, and the view, the list of subjects and the keypad then
 * share it. What is typed goes into the controller's draft, and the button in the title bar saves
 * it and closes the page.
 */
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { nearMonthAndDay } from '@/base/time_texts';
import { Draft } from '@/core/drafts';
import { navigator, type PageDefinition, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { ExamTypes } from '@/models/exam_type';
import { AppPage } from '@/widgets/app_page';
import { DraftNotice } from '@/widgets/draft_notice';
import { FloatingSeat } from '@/widgets/floating/floating_seat';
import { KnownTags } from '@/widgets/known_tags';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { promptText } from '@/widgets/prompt_text';
import { GradeInputController } from './grade_input_controller';
import styles from './grade_input_view.module.css';
import { GradeKeypad } from './grade_keypad';
import { GradeSubjects } from './grade_subjects';
import { GradeToolController } from './grade_tool_controller';
import { ScoreController } from './score_controller';

/** Takes the scores of one exam, several subjects in one go. */
const GradeInputView = observer(() => {
  const page = usePage<'/grade-input'>();
  const input = useService(GradeInputController);
  const grades = useService(GradeToolController);
  const [isAdding, setAdding] = useState(false);

  // The button needs just one score of at most 150. Scores are held against the full score of
  // their subject only while saving, so this can still end in false; the page then stays open with
  // what was typed.
  const complete = async () => {
    if (await input.completeInput()) page.close();
  };
  const addSubject = async () => {
    // The keyboard needs the room.
    setAdding(true);
    // A draft of its own, apart from the scores, keeps the name of the new subject.
    const draft = new Draft('new-subject', { text: '' });
    // The method addSubject is handed over without its object and has to work as a bare function.
    const name = await promptText({ title: '添加学科', hint: '请输入学科名称', draft, store: grades.addSubject });
    setAdding(false);
    // Without a name there is no success to announce, but the keypad is back by now.
    if (!name) return;
    navigator.snackbar('成功', `学科"${name}"添加成功`, { tone: 'success', duration: 2000 });
  };
  return (
    <AppPage
      title={
        <>
          登记成绩
          <small className={styles.exam}>
            {nearMonthAndDay(new Date(`${input.examDay}T00:00`))} · {ExamTypes.label(input.typed.examType)}
          </small>
        </>
      }
      actions={
        <>
          <FloatingSeat />
          <Button
            variant="contained"
            disabled={!input.canComplete}
            loading={input.draft.isSaving}
            onClick={() => void complete()}
          >
            完成
          </Button>
        </>
      }
      below={<DraftNotice draft={input.draft} onSwitch={input.show} />}
      isFixed
    >
      <div className={styles.content}>
        <KnownTags>
          <GradeSubjects input={input} subjects={grades.sortedSubjects} onAdd={() => void addSubject()} />
        </KnownTags>
        {!isAdding && <GradeKeypad input={input} />}
      </div>
    </AppPage>
  );
});

export const page: PageDefinition<PageOf<'/grade-input'>> = {
  view: GradeInputView,
  // The constructor takes up what the draft has kept, so a page opened again goes on with the
  // scores that weren't saved.
  binding: () => {
    const input = new GradeInputController(registry.find(GradeToolController), registry.find(ScoreController));
    registry.put(GradeInputController, input);
  },
};
