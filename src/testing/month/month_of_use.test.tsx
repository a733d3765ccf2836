/*
 * Lets a simulated student live through 31 days and checks that what the application tells agrees
 * with the student's own account. Each row gives a seed and the hours at which the day and its
 * reviews begin; 24 puts the reviews at the next midnight. The services go into the world before
 * the student is made, and begin() has to run before the first live().
 */
import { expect, test, vi } from 'vitest';
import { NavigationController } from '@/core/navigation_controller';
import { SynonymService } from '@/data/synonym/synonym_service';
import { ChatConversation } from '@/modules/chat/conversation/chat_conversation';
import { testScreen } from '../test_screen';
import { readings } from './figures_on_pages';
import { hour } from './own_account';
import { RandomStudent } from './random_student';
import { roomPages } from './room_for_one';

test.each([
  [1, 'by day', { begin: 7, review: 19 }],
  [2, 'by day', { begin: 7, review: 19 }],
  [3, 'around midnight', { begin: 22, review: 24 }],
])(
  'through a month of use all pages tell what the student has done, as chance %i has it, %s',
  async (seed, _, hours) => {
    vi.stubGlobal('BUILD_DAY', '2027-03-01');
    const world = await testScreen({
      stores: true,
      now: new Date(2027, 2, 1, 7),
      pages: { '/': '首页', ...roomPages },
    });
    world.put(NavigationController, {});
    world.put(SynonymService, { expandKeywords: async (words) => [...words] });
    world.put(ChatConversation, {});
    const student = new RandomStudent(world, seed, hours);
    await student.begin();
    const names = Object.keys(readings);
    const compare = async (chosen: readonly string[]) => {
      for (const name of new Set(chosen)) {
        try {
          await readings[name]!(student.account, student.now);
        } catch (error) {
          throw new Error(`At ${student.now} "${name}" tells something else: ${error}`, { cause: error });
        }
      }
    };
    // Days 1, 11, 21 and 31 compare all readings in the evening. Other days draw two, which may be
    // the same one, so compare() passes them through a Set.
    for (let day = 1; day <= 31; day++) {
      await student.live(async () => {
        // All of them each evening would take too long.
        await compare(day % 10 === 1 ? names : [student.pick(names), student.pick(names)]);
        world.passTime(hour);
        await student.look();
        await compare([student.pick(names)]);
      });
    }
    expect(student.account.notes.size).toBeGreaterThan(5);
  },
);
