/*
 * Offers the countdown types as chips and passes the choice to the controller at once. The chosen
 * type lives in the controller, so the chips, the button for clearing and the wall behind the
 * sheet share one state. The sheet closes after a choice; the confirm button merely closes it,
 * since there is nothing left to apply.
 */
import FilterList from '@mui/icons-material/FilterList';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { OverlayHandle } from '@/core/navigator';
import { CountdownType, typeLooks } from '@/models/countdown_type';
import { Chip } from '@/widgets/chips';
import { CardStack } from '@/widgets/list_card';
import { SheetHeader } from '@/widgets/sheet_header';
import type { CountdownHomeController } from '../countdown_home_controller';
import styles from './filter_sheet.module.css';

interface FilterSheetProps {
  controller: CountdownHomeController;
  sheet: OverlayHandle;
}

/** Limits the time wall to one type. */
export const FilterSheet = observer(({ controller, sheet }: FilterSheetProps) => {
  // The method is called apart from its controller, so it has to stay bound to it.
  const { timeWallFilterType: chosen, setTimeWallFilter } = controller;
  // Null stands for all types. Tapping the chosen chip again also passes null and so lifts the
  // filter.
  const choose = async (type: CountdownType | null) => {
    await setTimeWallFilter(type);
    // Comes after the wait, so the sheet stays open until the controller is done with the new
    // filter.
    sheet.close();
  };
  return (
    <>
      <SheetHeader icon={<FilterList />} title="筛选条件" sheet={sheet}>
        {chosen !== null && <Button onClick={() => void choose(null)}>清除筛选条件</Button>}
      </SheetHeader>
      <CardStack>
        <div>
          <h3 className={styles.heading}>倒数日类型</h3>
          <div className={styles.types}>
            {Object.values(CountdownType).map((type) => (
              <Chip
                key={type}
                color="#6366F1"
                isChosen={type === chosen}
                onTap={() => void choose(type === chosen ? null : type)}
              >
                {typeLooks[type].name}
              </Chip>
            ))}
          </div>
        </div>
        <Button variant="contained" size="large" onClick={() => sheet.close()}>
          确定
        </Button>
      </CardStack>
    </>
  );
});
