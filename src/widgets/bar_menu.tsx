import MoreHoriz from '@mui/icons-material/MoreHoriz';
import type SvgIcon from '@mui/material/SvgIcon';
import { navigator } from '@/core/navigator';
import { CardStack, ListCard, ListItem } from './list_card';
import { SheetHeader } from './sheet_header';

export interface MenuItem {
  Icon: typeof SvgIcon;
  title: string;
  text: string;
  run: () => Promise<unknown>;
}

/** One without items is not shown. */
export interface MenuSection {
  title?: string;
  items: readonly MenuItem[];
}

/** What was left unsaved, the newest first. It ends a menu and leaves it short, so that it is in nobody's way. */
export function unsavedSection(items: readonly MenuItem[]): MenuSection {
  if (items.length <= 3) return { items };
  const [first, second, ...earlier] = items as [MenuItem, MenuItem, ...MenuItem[]];
  const others = {
    Icon: MoreHoriz,
    title: `更早的 ${earlier.length} 个`,
    text: '也还没有保存',
    run: () => runFromMenu(first.title, [{ items: earlier }]),
  };
  return { items: [first, second, others] };
}

export function MenuCard({ title, items, onChoose }: MenuSection & { onChoose: (item: MenuItem) => void }) {
  return (
    <ListCard title={title}>
      {items.map((item, index) => (
        <ListItem
          // biome-ignore lint/suspicious/noArrayIndexKey: an open menu doesn't change
          key={index}
          icon={<item.Icon />}
          title={item.title}
          text={item.text}
          onTap={() => onChoose(item)}
        />
      ))}
    </ListCard>
  );
}

/** Runs what the student chooses. The choice is the result of the sheet, so it counts once however fast the taps are. */
export async function runFromMenu(title: string, sections: readonly MenuSection[]): Promise<void> {
  const menu = navigator.sheet<MenuItem>(
    (sheet) => (
      <>
        <SheetHeader title={title} sheet={sheet} />
        <CardStack>
          {sections
            .filter(({ items }) => items.length > 0)
            .map((section) => (
              <MenuCard key={section.title ?? ''} {...section} onChoose={(item) => sheet.close(item)} />
            ))}
        </CardStack>
      </>
    ),
    { label: title },
  );
  await (await menu.result)?.run();
}
