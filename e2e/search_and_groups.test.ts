/*
 * Searches notes, walks back through the pages, and then fills a group whose figures are checked
 * after each change. The three notes are written once and serve both tests; their shared keywords
 * and the wording of their contents decide what a search finds. The first test ends in the
 * library, where the second begins, so their order matters.
 */
import { beforeAll, expect, test } from 'vitest';
import { tapTwice } from './application';
import { button, openPhone, openReviewMenu, page, rateNote, see, startApplication, writeNote } from './roads';

startApplication();
beforeAll(async () => {
  await openPhone();
  await writeNote('光合作用', '生物', ['叶绿体', '能量']);
  await writeNote('叶绿体的结构', '生物', ['叶绿体']);
  await writeNote('呼吸与能量', '生物', ['能量', '线粒体']);
});

/**
 * Pages left behind may stay in the document, so hidden articles must not count.
 */
const shown = () => page.locator('article:visible');
const titles = () => shown().getByRole('heading').allTextContents();
const field = () => page.getByRole('searchbox').last();

test('a search leads to a note, its keyword to the next search, and back the way each page was left', async () => {
  await button('搜索笔记').click();
  await field().fill('光合');
  await expect.poll(titles).toEqual(['光合作用']);
  await button('光合作用').click();
  await button('叶绿体').click();
  await expect.poll(() => field().inputValue()).toBe('叶绿体');
  // 光合作用 has the word neither in its title nor in its content, so it is found by its keyword.
  // 呼吸与能量 has it nowhere.
  await expect.poll(titles).toEqual(['叶绿体的结构', '光合作用']);
  await button('叶绿体的结构').click();
  await see('叶绿体的结构的内容');

  // Four steps back undo the way: the second search, the first note, the first search, the
  // library. Both searches must still have their words and their results.
  await page.goBack();
  await expect.poll(titles).toEqual(['叶绿体的结构', '光合作用']);
  await expect.poll(() => field().inputValue()).toBe('叶绿体');
  await page.goBack();
  await see('光合作用的内容');
  await page.goBack();
  await expect.poll(titles).toEqual(['光合作用']);
  await expect.poll(() => field().inputValue()).toBe('光合');
  await page.goBack();
  await button('记一记').waitFor();
  // The library lists the latest note first.
  await expect.poll(titles).toEqual(['呼吸与能量', '叶绿体的结构', '光合作用']);
});

test('a group is filled from the search, and its figures follow its notes and their reviews', async () => {
  const figures = () => page.getByRole('region', { name: '核心数据' }).locator('dd').allTextContents();
  await button('分组管理').click();
  await button('创建新分组').click();
  await page.getByRole('textbox').last().fill('期末');
  await button('创建').click();
  await button('打开 期末').click();
  await page.getByText('此分组中还没有笔记').waitFor();

  await button('添加笔记到分组').click();
  // writeNote gives each content this ending, so the search finds all three.
  await field().fill('的内容');
  await page.getByText('3 条结果').waitFor();
  for (let count = 1; count <= 3; count++) {
    await page.getByRole('button', { name: '添加到分组', exact: true }).first().click();
    // The name of this button ends with the number of notes in the group. Waiting for it keeps the
    // next tap from meeting the note just added.
    await button(new RegExp(`^当前分组「期末」.*${count}$`)).waitFor();
  }
  await page.goBack();
  await expect.poll(figures).toEqual(['3', '0', '0', '0']);

  await shown().first().getByRole('button', { name: '从分组移出' }).click();
  await button('移除').click();
  await expect.poll(figures).toEqual(['2', '0', '0', '0']);

  await shown().first().getByRole('button', { name: '更多操作' }).click();
  await tapTwice(page.getByRole('menuitem', { name: '开启复习' }));
  await page.getByRole('menuitem', { name: '关闭复习' }).waitFor();
  await page.goBack();
  // The last figure rises with the planned review, while the first goes on counting the notes.
  await expect.poll(figures).toEqual(['2', '0', '0', '1']);
  // A press right after something has closed counts as the second half of a double tap.
  await page.waitForTimeout(500);
  // Where "取消选择" was, "开始复习" comes back.
  // Held until it is seen: a busy machine may hear of both ends of a press at once.
  await shown().first().hover();
  // Down and up are sent apart to make a long press, which selects the note and brings 取消选择.
  await page.mouse.down();
  await button('取消选择').waitFor();
  await page.mouse.up();
  await tapTwice(button('取消选择'));
  const plan = page.getByRole('region', { name: '复习计划' });
  await plan.getByText('即将到期').waitFor();
  const mastery = page.getByRole('region', { name: '掌握程度分布' });
  // The text runs labels and numbers together with line breaks between them, hence \s*. The one
  // planned note stands under 熟悉 before it has been rated.
  await expect.poll(() => mastery.innerText()).toMatch(/精通\s*0\s*熟悉\s*1\s*模糊\s*0\s*不会\s*0/);

  // A click right after the driver has scrolled would be lost: a list that still moves takes none.
  await plan.getByRole('button', { name: '开始复习' }).click();
  await openReviewMenu();
  // The review takes in both notes of the group, though 开启复习 was chosen for only one.
  await page.getByText('1 / 2').waitFor();
  // Moves the rated note from 熟悉 to 不会, which the last check reads. The second note is left
  // without a rating.
  await rateNote(/需要重学/);
  await page.getByText('2 / 2').waitFor();
  await page.goBack();
  await plan.getByText('已完成复习').waitFor();
  await expect.poll(() => mastery.innerText()).toMatch(/熟悉\s*0\s*模糊\s*0\s*不会\s*1/);
});
