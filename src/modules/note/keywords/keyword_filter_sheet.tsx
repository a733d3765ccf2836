import ExploreOutlined from '@mui/icons-material/ExploreOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import type { TagCloudItem } from '@/models/keyword_stats';
import { LoadingState } from '@/widgets/loading_state';
import { SheetHeader } from '@/widgets/sheet_header';
import { TagCloud, type TagCloudSettings } from '@/widgets/tag_cloud/tag_cloud';
import type { NoteController } from '../store/note_controller';
import styles from './keyword_filter_sheet.module.css';

const blue = '#2196F3';
const green = '#4CAF50';

const cloudSettings: TagCloudSettings = {
  minFontSize: 12,
  maxFontSize: 24,
  spacing: 5,
  runSpacing: 5,
  gradientColors: [blue, green],
};

const mostTags = 100;

/** Lets the student narrow the list behind the sheet by keywords; every tap counts at once. */
export function showKeywordFilterSheet(controller: NoteController): OverlayHandle {
  return navigator.sheet((sheet) => <KeywordFilterSheet controller={controller} sheet={sheet} />, {
    heights: [0.75],
    label: '关键词筛选',
  });
}

function KeywordFilterSheet({ controller, sheet }: { controller: NoteController; sheet: OverlayHandle }) {
  const items = useKeywordItems(controller);
  return (
    <div className={styles.sheet}>
      <SheetHeader title="关键词筛选">
        <Button
          startIcon={<ExploreOutlined />}
          onClick={() => {
            sheet.close();
            navigator.toNamed('/keyword_explorer');
          }}
        >
          探索关键字
        </Button>
        <ClearButton controller={controller} sheet={sheet} />
      </SheetHeader>
      <div className={styles.keywords}>
        {!items && <LoadingState />}
        {items?.length === 0 && <p className={styles.empty}>没有可用的关键词</p>}
        {items && items.length > 0 && <TagCloud items={items} alignment="center" {...cloudSettings} />}
      </div>
      <Button variant="contained" size="large" className={styles.done} onClick={() => sheet.close()}>
        应用
      </Button>
    </div>
  );
}

const ClearButton = observer(({ controller, sheet }: { controller: NoteController; sheet: OverlayHandle }) =>
  controller.selectedKeywords.length === 0 ? null : (
    <Button
      onClick={() => {
        controller.clearKeywordFilter();
        sheet.close();
      }}
    >
      清除
    </Button>
  ),
);

/** The most frequent keywords, weighed among all; null until they are read. */
function useKeywordItems(controller: NoteController): readonly TagCloudItem[] | null {
  const [items, setItems] = useState<readonly TagCloudItem[] | null>(null);
  useEffect(() => {
    void controller.getKeywordFrequencies().then((frequencies) => {
      const sorted = frequencies.toSorted((a, b) => b.count - a.count);
      setItems(controller.generateTagCloudItems(sorted, controller.toggleKeyword).slice(0, mostTags));
    });
  }, [controller]);
  return items;
}
