/*
 * Lets the student look through the built-in subjects on one tab and add, select and delete their
 * own on the other. Both lists are filtered from the same subjectTags of TagController by
 * isSystem, and being observers they follow its changes without passing data back up. New names
 * run through a draft that survives typing during a save, while single and bulk deletion meet in
 * one function that asks first.
 */
import Add from '@mui/icons-material/Add';
import CheckBoxOutlineBlank from '@mui/icons-material/CheckBoxOutlineBlank';
import CheckBoxOutlined from '@mui/icons-material/CheckBoxOutlined';
import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import IconButton from '@mui/material/IconButton';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { visibleText } from '@/base/text';
import { navigator, type PageDefinition } from '@/core/navigator';
import { TagController } from '@/data/tag_controller';
import type { TagModel } from '@/models/tag_model';
import { AppPage } from '@/widgets/app_page';
import { confirm } from '@/widgets/dialogs';
import { EmptyState } from '@/widgets/empty_state';
import { KnownTags } from '@/widgets/known_tags';
import { ListSelection } from '@/widgets/list/list_selection';
import { useService } from '@/widgets/navigation/page_context';
import { SwipePager } from '@/widgets/swipe_pager';
import { useTypedText } from '@/widgets/use_typed_text';
import styles from './subject_tags_management_view.module.css';

/** Shows the built-in subjects and lets the student keep more of their own. */
function SubjectTagsManagementView() {
  // Tabs and SwipePager share this index: a tap on a tab moves the pager, and a swipe reports back
  // through the same setter, so neither can show a different page from the other.
  const [index, setIndex] = useState(0);
  return (
    <AppPage
      title="学科管理"
      isFixed
      below={
        <Tabs className={styles.tabs} value={index} variant="fullWidth" onChange={(_event, next) => setIndex(next)}>
          <Tab label="默认学科" />
          <Tab label="自定义学科" />
        </Tabs>
      }
    >
      <KnownTags>
        <SwipePager index={index} onChanged={setIndex}>
          <ReadonlyTagList />
          <EditableTagList />
        </SwipePager>
      </KnownTags>
    </AppPage>
  );
}

const ReadonlyTagList = observer(() => {
  const tags = useService(TagController).subjectTags.filter((tag) => tag.isSystem);
  if (tags.length === 0) return <EmptyState icon={<LabelOutlined />} title="暂无默认学科标签" />;
  return (
    <ul className={styles.list}>
      {tags.map((tag) => (
        <li key={tag.id}>
          <span className={styles.sign}>
            <SchoolOutlined />
          </span>
          <span className={styles.name}>{tag.name}</span>
          <span className={styles.badge}>系统</span>
        </li>
      ))}
    </ul>
  );
});

/**
 * Used for the list as well as for the selection, so that "select all" covers exactly the rows
 * that are shown.
 */
const ownSubjects = (controller: TagController) => controller.subjectTags.filter((tag) => !tag.isSystem);

const EditableTagList = observer(() => {
  const controller = useService(TagController);
  // The initializer makes one selection for the life of the component; built directly in the
  // render, it would lose the ticks each time. It gets a function instead of an array so that it
  // can ask for the present subjects after some were added or deleted.
  const [selection] = useState(() => new ListSelection(() => ownSubjects(controller)));
  const tags = ownSubjects(controller);
  return (
    <div className={styles.own}>
      <AddTagSection />
      {tags.length === 0 ? (
        <EmptyState icon={<LabelOutlined />} title="暂无自定义学科" />
      ) : (
        <>
          <ActionBar selection={selection} />
          <ul className={styles.list}>
            {tags.map((tag) => (
              <EditableTagItem key={tag.id} tag={tag} selection={selection} />
            ))}
          </ul>
        </>
      )}
    </div>
  );
});

function AddTagSection() {
  const controller = useService(TagController);
  const { draft, text, show, type, save, beginNext } = useTypedText('new-subject');

  const addNewTag = async () => {
    // A second Enter during a running save ends here, as does a name without anything visible in
    // it.
    if (draft.isSaving || !visibleText(text)) return;
    // Kept apart from the result of save, which is also false when the name was added but newer
    // text is still waiting. Example: 日语 is being saved while 韩语 is typed. The first call adds 日语
    // and sets isAdded, a call for 韩语 returns false, and the student still gets the success
    // message.
    let isAdded = false;
    const isAll = await save(async (typed) => {
      // The next name may have been begun meanwhile, and waits for a tap of its own.
      if (isAdded) return false;
      // A null from addTag counts as failure; the typed name then stays in the field for another
      // try.
      isAdded = (await controller.addTag(visibleText(typed))) !== null;
      return isAdded;
    });
    if (!isAdded) {
      navigator.snackbar('错误', '添加标签失败', { tone: 'error' });
      return;
    }
    // Cleared only if nothing newer was typed, otherwise the name begun during the save would be
    // lost.
    if (isAll) show({ text: '' });
    beginNext();
    navigator.snackbar('成功', '标签添加成功', { tone: 'success', duration: 2000 });
  };

  return (
    <form
      className={styles.add}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the application.
        event.preventDefault();
        void addNewTag();
      }}
    >
      <label>
        <LabelOutlined />
        <input
          enterKeyHint="done"
          placeholder="创建新学科..."
          aria-label="新学科的名称"
          value={text}
          onChange={(event) => type(event.target.value)}
        />
      </label>
      <button type="submit" aria-label="添加">
        <Add />
      </button>
    </form>
  );
}

/**
 * Works on the whole selection: the first button ticks or unticks all rows, and the delete button
 * exists only while something is ticked, so deleteTags never gets an empty list from here.
 */
const ActionBar = observer(({ selection }: { selection: ListSelection<TagModel> }) => {
  const controller = useService(TagController);
  const { records: selected, areAll } = selection;
  return (
    <div className={styles.actions}>
      <Button startIcon={areAll ? <CheckBoxOutlined /> : <CheckBoxOutlineBlank />} onClick={selection.toggleAll}>
        {areAll ? '取消全选' : '全选'}
      </Button>
      {selected.length > 0 && (
        <Button color="error" startIcon={<DeleteOutlined />} onClick={() => void deleteTags(controller, selected)}>
          删除{selected.length}项
        </Button>
      )}
    </div>
  );
});

const EditableTagItem = observer(({ tag, selection }: { tag: TagModel; selection: ListSelection<TagModel> }) => {
  const controller = useService(TagController);
  const isSelected = selection.has(tag);
  // React leaves out an attribute that is undefined but would write false as "false", which a
  // style matching the mere presence of data-selected would take for selected.
  return (
    <li data-selected={isSelected || undefined}>
      <Checkbox
        checked={isSelected}
        onChange={() => selection.toggle(tag)}
        slotProps={{ input: { 'aria-label': `选择${tag.name}` } }}
      />
      <LabelOutlined color="primary" />
      <span translate="no" className={styles.name}>
        {tag.name}
      </span>
      <IconButton aria-label={`删除${tag.name}`} onClick={() => void deleteTags(controller, [tag])}>
        <DeleteOutlined />
      </IconButton>
    </li>
  );
});

/**
 * Both the bin of a row and the action bar end here. The number of tags decides the wording and
 * the call: one ticked tag is treated just like the bin of its row, with its name in the question.
 */
async function deleteTags(controller: TagController, tags: readonly TagModel[]): Promise<void> {
  const [tag] = tags;
  const isOne = tags.length === 1;
  const isSure = await confirm({
    title: isOne ? '删除标签' : '批量删除',
    text: isOne ? `确定要删除标签"${tag!.name}"吗？` : `确定要删除选中的 ${tags.length} 个标签吗？`,
    confirmLabel: '删除',
    isDangerous: true,
  });
  if (!isSure) return;
  // Several tags go to the controller in one call. A single one is deleted by its id, which the
  // model allows to be null, hence the check.
  if (!isOne) await controller.deleteSelectedTags(tags);
  else if (tag!.id !== null) await controller.deleteTag(tag!.id);
}

export const page: PageDefinition = { view: SubjectTagsManagementView };
