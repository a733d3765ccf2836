/*
 * Shows a sheet of titled sections and runs the item that the student taps. The tap only closes
 * the sheet with that item as its result; the item's work begins after the sheet has answered.
 */
import type SvgIcon from '@mui/material/SvgIcon';
import { navigator } from '@/core/navigator';
import { CardStack, ListCard, ListItem } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';

interface MenuItem {
  Icon: typeof SvgIcon;
  title: string;
  text: string;
  /**
   * Awaited by runFromMenu, which ignores the value, so the promise should last as long as the
   * work does.
   */
  run: () => Promise<unknown>;
}

export interface MenuSection {
  title: string;
  items: readonly MenuItem[];
}

/** Runs what the student chooses. The choice is the result of the sheet, so it counts once however fast the taps are. */
export async function runFromMenu(title: string, sections: readonly MenuSection[]): Promise<void> {
  const menu = navigator.sheet<MenuItem>(
    (sheet) => (
      <>
        <SheetHeader title={title} sheet={sheet} />
        <CardStack>
          {sections.map((section) => (
            <ListCard key={section.title} title={section.title}>
              {section.items.map((item) => (
                <ListItem
                  key={item.title}
                  icon={<item.Icon />}
                  title={item.title}
                  text={item.text}
                  onTap={() => sheet.close(item)}
                />
              ))}
            </ListCard>
          ))}
        </CardStack>
      </>
    ),
    { label: title },
  );
  // A sheet that was closed without a choice has no item, and then nothing runs.
  await (await menu.result)?.run();
}
