/*
 * Lets the student choose the mastery level and the subject of a note in two dialogs. Both give
 * their tags to the same list of chips, where a tap changes the controller's edited tags and
 * closes the dialog. The subject dialog can also lead on to a prompt for a new name, which finds
 * or creates a tag and then selects it by the same path as a tap.
 */
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { isSameName } from '@/base/text';
import { Draft } from '@/core/drafts';
import { navigator, type OverlayHandle } from '@/core/navigator';
import { TagController } from '@/data/tag_controller';
import { masteryNames, type TagModel } from '@/models/tag_model';
import { Chip } from '@/widgets/chips';
import { DialogFrame } from '@/widgets/dialogs';
import { KnownTags } from '@/widgets/known_tags';
import { useService } from '@/widgets/navigation/page_context';
import { promptText } from '@/widgets/prompt_text';
import type { NoteDetailController } from './note_detail_controller';
import styles from './tag_dialogs.module.css';

const otherColor = 'light-dark(#6366f1, #a5b4fc)';
const masteryColors = ['light-dark(#dc2626, #fca5a5)', 'light-dark(#b45309, #fcd34d)', 'light-dark(#047857, #6ee7b7)'];

/**
 * The place in masteryNames serves both as the sort key and as the index of the colour. A name
 * that isn't there gets the length of the list, so it sorts after all known levels.
 */
const rankOf = ({ name }: TagModel) => {
  const rank = (masteryNames as readonly string[]).indexOf(name);
  return rank < 0 ? masteryNames.length : rank;
};

/**
 * With three names, an unknown one has rank 3, finds nothing in the three colours and falls back
 * to otherColor. A level added to masteryNames beyond the third needs a colour of its own here, or
 * it looks like an unknown one.
 */
export const masteryColor = (tag: TagModel) => masteryColors[rankOf(tag)] ?? otherColor;

export function showMasterySelectionDialog(controller: NoteDetailController): void {
  navigator.dialog((dialog) => <MasteryDialog controller={controller} dialog={dialog} />, { label: '选择掌握程度' });
}

export function showSubjectSelectionDialog(controller: NoteDetailController): void {
  navigator.dialog((dialog) => <SubjectDialog controller={controller} dialog={dialog} />, { label: '选择学科' });
}

interface DialogProps {
  controller: NoteDetailController;
  dialog: OverlayHandle;
}

const MasteryDialog = observer((props: DialogProps) => {
  // toSorted makes a new array, so rendering doesn't reorder the list that the tag controller
  // holds.
  const tags = useService(TagController).masteryTags.toSorted((a, b) => rankOf(a) - rankOf(b));
  return (
    <DialogFrame title="选择掌握程度">
      评估你对内容的理解程度
      <KnownTags>
        <TagChoices {...props} tags={tags} colorOf={masteryColor} />
      </KnownTags>
    </DialogFrame>
  );
});

const SubjectDialog = observer((props: DialogProps) => {
  const tags = useService(TagController);
  return (
    <DialogFrame
      title="选择学科"
      actions={
        <Button
          fullWidth
          onClick={() => {
            // This dialog goes before the prompt opens, so the student doesn't come back to the
            // choice once the subject is added.
            props.dialog.close();
            showAddCustomSubjectDialog(props.controller, tags);
          }}
        >
          + 添加新学科
        </Button>
      }
    >
      为笔记选择一个学科分类
      <KnownTags>
        <TagChoices {...props} tags={tags.subjectTags} colorOf={() => otherColor} />
      </KnownTags>
    </DialogFrame>
  );
});

interface TagChoicesProps extends DialogProps {
  tags: readonly TagModel[];
  colorOf: (tag: TagModel) => string;
}

function TagChoices({ controller, dialog, tags, colorOf }: TagChoicesProps) {
  return (
    <div className={styles.choices}>
      {tags.map((tag) => (
        <Chip
          key={tag.id}
          isChosen={controller.editedTags.some((chosen) => tag.equals(chosen))}
          color={colorOf(tag)}
          onTap={() => {
            chooseTag(controller, tag);
            dialog.close();
          }}
        >
          {tag.name}
        </Chip>
      ))}
    </div>
  );
}

function showAddCustomSubjectDialog(controller: NoteDetailController, tags: TagController): void {
  void promptText({
    title: '添加新学科',
    text: '创建一个新的学科分类',
    hint: '输入学科名称',
    confirmLabel: '添加',
    draft: new Draft('new-subject', { text: '' }),
    store: (name) => addSubject(controller, tags, name),
  });
}

/** The new subject is stored at once; the note gets it when it is saved. */
async function addSubject(controller: NoteDetailController, tags: TagController, name: string): Promise<boolean> {
  // An empty name is turned down before anything is looked up or stored.
  if (name === '') return false;
  // A subject that isSameName takes for the same is selected instead of storing a second one.
  const existing = tags.subjectTags.find((tag) => isSameName(tag.name, name));
  const subject = existing ?? (await tags.addTag(name));
  if (!subject) {
    // Without a tag the function ends before chooseTag, so the note keeps the subject it had.
    navigator.snackbar('错误', '添加标签失败', { tone: 'error' });
    return false;
  }
  chooseTag(controller, subject);
  if (existing) navigator.snackbar('已选择标签', `已选择现有的学科标签: ${existing.name}`);
  else navigator.snackbar('已添加学科', `新学科标签已添加并选中: ${name}`);
  return true;
}

/** A note has one subject and one level; the new one takes the place of what was there. */
function chooseTag(controller: NoteDetailController, tag: TagModel): void {
  // The removal has to come first: the new tag has the same category, so a loop after addTag would
  // take it out again.
  for (const other of controller.editedTags) if (other.category === tag.category) controller.removeTag(other);
  controller.addTag(tag);
}
