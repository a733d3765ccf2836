import { expect } from 'vitest';
import { dayKey, daysBetween, startOfDay } from '@/base/clock';
import { navigator, type PageDefinition } from '@/core/navigator';
import { registry } from '@/core/registry';
import { page as journeyPage } from '@/modules/chat/journey/learning_journey_page';
import { page as countdownPage } from '@/modules/countdown/detail/countdown_detail_page';
import { CountdownHomePage } from '@/modules/countdown/home/countdown_home_page';
import { page as timeWallPage } from '@/modules/countdown/wall/time_wall_view';
import { page as cardsPage } from '@/modules/flashcard/library/flashcard_summary_page';
import { page as mistakesPage } from '@/modules/flashcard/mistakes/mistake_book_page';
import { FocusAssistantController } from '@/modules/focus/focus_assistant_controller';
import { showFocusSettings } from '@/modules/focus/focus_settings_dialog';
import { FocusCard } from '@/modules/focus/timer/focus_card';
import { page as groupPage } from '@/modules/note/group/group_detail_view';
import { openReviewStats } from '@/modules/review/bulb/review_stats_popup';
import { page as summaryPage } from '@/modules/review/day/review_summary_page';
import { page as planPage } from '@/modules/review/plan/note_review_plan_view';
import { TimeRange } from '@/modules/statistics/period';
import { page as statisticsPage } from '@/modules/statistics/screen/statistics_view';
import { StatisticsController } from '@/modules/statistics/statistics_controller';
import { GradeToolController } from '@/modules/tools/grades/grade_tool_controller';
import { GradeToolWidget } from '@/modules/tools/grades/grade_tool_widget';
import { allNotes, day, type OwnAccount } from './own_account';

/** What the student sees on top. */
const shown = () => {
  const layers = [...document.querySelectorAll('[role=dialog], main')];
  return layers.at(-1)?.textContent ?? '';
};

const region = (name: string) => document.querySelector(`section[aria-label="${name}"]`)?.textContent ?? '';

/** Waits until the page says so; its figures come some moments after it. */
async function expectTexts(read: () => string, ...texts: readonly (string | RegExp)[]): Promise<void> {
  const isMissing = (text: string | RegExp) => !(text instanceof RegExp ? text.test(read()) : read().includes(text));
  await expect.poll(() => texts.filter(isMissing).map((text) => `${text} in ${read()}`)).toEqual([]);
}

async function onPage(page: PageDefinition<never>, read: () => Promise<void>, given?: unknown): Promise<void> {
  const open = navigator.to(page as PageDefinition, { arguments: given, duration: 0 });
  await read();
  open.close();
}

const hoursAndMinutes = (minutes: number) =>
  [minutes >= 60 && `${Math.trunc(minutes / 60)}小时`, (minutes % 60 > 0 || minutes === 0) && `${minutes % 60}分钟`]
    .filter(Boolean)
    .join(' ');

type Reading = (account: OwnAccount, now: Date) => Promise<void>;

/** Each compares the figures of one page with the student's own account. */
export const readings: Readonly<Record<string, Reading>> = {
  数据: (account, now) =>
    onPage(statisticsPage, async () => {
      for (const [span, range] of [
        ['day', TimeRange.day],
        ['month', TimeRange.month],
      ] as const) {
        registry.find(StatisticsController).setTimeRange(range);
        const { minutes, sessions, notes, cards, mistakes } = account.figuresOf(now, span);
        await expectTexts(
          () => region('关键数据'),
          `专注时长${hoursAndMinutes(minutes)}专注次数${sessions}笔记数量${notes}题卡数量${cards}`,
        );
        await expectTexts(() => region('专注时长趋势'), `目标: ${account.goal}`);
        const mistakeText =
          mistakes === 0 ? '暂无错题记录' : new RegExp(`(总错题数: |错题集中在.*?)${mistakes}(?!\\d)`);
        await expectTexts(() => region('错题分布'), mistakeText);
        expect(shown()).not.toContain('其他');
      }
    }),

  今日复习: async (account, now) => {
    const { due, total } = account.reviewsOf(now);
    if (due === 0) return;
    const popup = openReviewStats();
    await expectTexts(shown, `${due}篇`, `今日完成进度${Math.trunc(((total - due) / total) * 100)}%`);
    await navigator.back();
    await popup;
  },

  复习总结: async (account, now) => {
    const reviewed = [...account.notes.values()].filter(({ reviews }) => reviews?.isReviewedOn(now)).length;
    await onPage(summaryPage, () => expectTexts(shown, `完成笔记${reviewed}/${account.reviewsOf(now).total}`));
  },

  分组: async (account, now) => {
    const { due } = account.reviewsOf(now);
    const planned = [...account.notes.values()].filter(({ reviews }) => reviews).length;
    const texts = [`笔记总数${account.notes.size}`, `复习计划${planned}`, due > 0 ? `已超期${due}` : ''];
    await onPage(groupPage, () => expectTexts(shown, ...texts), allNotes);
  },

  复习计划: async (account, now) => {
    const planned = [...account.notes.values()].filter(({ reviews }) => reviews !== null);
    for (const { id, reviews } of planned.slice(-2)) {
      const read = async () => {
        const rows = () => [...document.querySelectorAll('section[aria-label="复习计划时间线"] li')];
        await expect.poll(() => rows().length).toBeGreaterThan(0);
        const due = rows().map((row) => row.textContent.includes('待复习'));
        // What is due comes first, and nothing else is.
        expect(due.map(Boolean)).toEqual(due.map((_, index) => index === 0 && reviews!.isDue(now)));
        expect(rows().filter((row) => row.textContent.includes('已完成'))).toHaveLength(reviews!.reviews);
      };
      await onPage(planPage, read, { noteId: id });
    }
  },

  题卡: async ({ cards }) => {
    if (cards.length > 0) await onPage(cardsPage, () => expectTexts(shown, `共 ${cards.length} 道题`));
  },

  错题本: async ({ cards }) => {
    const { length } = cards.filter(({ mistake }) => mistake);
    const text = length > 0 ? `选择题 (${length})` : '错题本暂无内容';
    await onPage(mistakesPage, () => expectTexts(shown, text));
  },

  专注: async (account, now) => {
    const focus = registry.find(FocusAssistantController);
    await focus.load();
    const view = () => (
      <main>
        <FocusCard focus={focus} onCollapse={() => {}} />
      </main>
    );
    const { minutes } = account.figuresOf(now, 'day');
    await onPage({ view }, () => expectTexts(shown, `${minutes}/${account.goal}分钟`));
    await showFocusSettings();
    await expectTexts(shown, `已专注 ${minutes} 分钟`);
    await navigator.back();
  },

  记成绩: async ({ scores }) => {
    if (scores.length === 0) return;
    const grades = registry.find(GradeToolController);
    if (grades.isPrivacyMode) grades.togglePrivacyMode();
    // Of two exams of one day the one that was entered last is the newer.
    const inOrder = [...scores].sort((a, b) => daysBetween(b.made, a.made));
    const newest = new Map(inOrder.map(({ subject, score }) => [subject, score]));
    const view = () => (
      <main>
        <GradeToolWidget />
      </main>
    );
    await onPage({ view }, () =>
      expectTexts(shown, ...Array.from(newest, ([subject, score]) => new RegExp(`${subject}月考[\\d-]*${score}\\.0`))),
    );
  },

  倒数日: async ({ countdowns }, now) => {
    const today = startOfDay(now);
    // A yearly day that was chosen by a wrong clock has come back from another year.
    const coming = [...countdowns.values()].filter(
      ({ date, made, isYearly }) => date >= today && !(isYearly && made > now),
    );
    if (coming.length === 0) return;
    const view = () => (
      <main>
        <CountdownHomePage />
      </main>
    );
    await onPage({ view }, async () => {
      await expect.poll(shown).toContain('天');
      // A long list shows only its beginning.
      const seen = coming.filter(({ title }) => shown().includes(title));
      expect(seen.length).toBeGreaterThan(0);
      const left = seen.map(({ title, date }) => {
        const days = Math.round((date.getTime() - today.getTime()) / day);
        return new RegExp(`${title}[^天]*?(?<!\\d)${days}天`);
      });
      await expectTexts(shown, ...left);
    });
  },

  提醒: async ({ countdowns }, now) => {
    const next = [...countdowns.values()].findLast(({ date }) => date >= startOfDay(now));
    if (!next) return;
    await onPage(
      countdownPage,
      async () => {
        const button = () => document.querySelector<HTMLElement>('button[aria-label="提醒"]');
        await expect.poll(button).not.toBeNull();
        button()!.click();
        await expectTexts(shown, `共 ${next.reminders} 个提醒`);
        await navigator.back();
      },
      next.id,
    );
  },

  时光墙: async ({ countdowns }, now) => {
    const over = [...countdowns.values()].filter(({ date, isYearly }) => date < startOfDay(now) && !isYearly);
    if (over.length === 0) return;
    const thisYear = over.filter(({ date }) => dayKey(date).slice(0, 4) === dayKey(now).slice(0, 4));
    const waited = thisYear.map(({ made, date }) =>
      Math.max(0, Math.round((date.getTime() - startOfDay(made).getTime()) / day)),
    );
    await onPage(timeWallPage, async () => {
      await expectTexts(shown, `今年完成了${thisYear.length}个倒数日`);
      [...document.querySelectorAll('button')].find(({ textContent }) => textContent === '查看统计')!.click();
      await expectTexts(shown, `总倒数天数${waited.reduce((sum, days) => sum + days, 0)}天`);
      await navigator.back();
    });
  },

  学习足迹: async ({ questions }, now) => {
    const ofToday = questions.filter(({ asked }) => dayKey(asked) === dayKey(now)).reverse();
    if (ofToday.length === 0) return;
    const texts = ofToday.flatMap(({ name }) => [`问题${name}。`, `回答${name}。`]).slice(0, 4);
    const messages = () => [...document.querySelectorAll('main article')].map(({ textContent }) => textContent);
    await onPage(journeyPage, () =>
      expect
        .poll(() =>
          messages()
            .flatMap((text) => /(问题|回答)\d+。/.exec(text)?.[0] ?? [])
            .slice(0, 4),
        )
        .toEqual(texts),
    );
  },
};
