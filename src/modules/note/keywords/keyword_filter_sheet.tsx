/*
 * Shows the keywords as a tag cloud in a sheet, where each tap changes the filter of the note
 * controller directly. The list is read once when the sheet opens, then cut to the most frequent
 * keywords, while the marks follow the controller's selection. Since nothing is held back until
 * the end, the button at the bottom merely closes the sheet.
 */
import ExploreOutlined from '@mui/icons-material/ExploreOutlined';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import { useCallback, useEffect, useState } from 'react';
import { navigator, type OverlayHandle } from '@/core/navigator';
import type { KeywordFrequency } from '@/models/keyword_stats';
import { Failure } from '@/widgets/failure_boundary';
import { LoadingState } from '@/widgets/loading_state';
import { SheetHeader } from '@/widgets/sheet_header';
import { TagCloud, type TagCloudSettings } from '@/widgets/tag_cloud/tag_cloud';
import type { NoteController } from '../shared/note_controller';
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

/**
 * The limit counts places after sorting. Chosen keywords beyond it are added, so the cloud can
 * hold more than this.
 */
const mostTags = 100;

/** Lets the student narrow the list behind the sheet by keywords; every tap counts at once. */
export function showKeywordFilterSheet(controller: NoteController): void {
  navigator.sheet((sheet) => <KeywordFilterSheet controller={controller} sheet={sheet} />, {
    heights: [0.75],
    label: '关键词筛选',
  });
}

interface SheetProps {
  controller: NoteController;
  sheet: OverlayHandle;
}

function KeywordFilterSheet({ controller, sheet }: SheetProps) {
  return (
    <div className={styles.sheet}>
      <SheetHeader title="关键词筛选" sheet={sheet}>
        <Button
          startIcon={<ExploreOutlined />}
          onClick={() => {
            // The sheet is closed first, so that it doesn't lie over the explorer or wait beneath
            // it.
            sheet.close();
            navigator.toNamed('/keyword_explorer');
          }}
        >
          探索关键字
        </Button>
        <ClearButton controller={controller} sheet={sheet} />
      </SheetHeader>
      <div className={styles.keywords}>
        <Keywords controller={controller} />
      </div>
      <Button variant="contained" size="large" className={styles.done} onClick={() => sheet.close()}>
        应用
      </Button>
    </div>
  );
}

const Keywords = observer(({ controller }: { controller: NoteController }) => {
  const { keywords, read } = useKeywords(controller);
  // The order of these checks matters: undefined is still loading, null is a failed read, and an
  // empty array, which is truthy, passes both and means that there are no keywords.
  if (keywords === undefined) return <LoadingState />;
  if (!keywords) return <Failure text="关键词没有读取成功" onRetry={read} />;
  if (keywords.length === 0) return <p className={styles.empty}>没有可用的关键词</p>;
  const items = controller.generateTagCloudItems(keywords, controller.toggleKeyword);
  return <TagCloud items={items} alignment="center" {...cloudSettings} />;
});

/** Its place stays free, so that the first choice moves no keyword from under the finger. */
const ClearButton = observer(({ controller, sheet }: SheetProps) => (
  <Button
    style={{ visibility: controller.selectedKeywords.length === 0 ? 'hidden' : undefined }}
    onClick={() => {
      controller.clearKeywordFilter();
      sheet.close();
    }}
  >
    清除
  </Button>
));

/** The most frequent keywords and those already chosen; undefined until they are read, null where they can't be. */
function useKeywords(controller: NoteController) {
  const [keywords, setKeywords] = useState<readonly KeywordFrequency[] | null>();
  // Keeps its identity for the same controller; otherwise the effect below would read again after
  // each render.
  const read = useCallback(async () => {
    const frequencies = await controller.getKeywordFrequencies();
    // The choice is looked up after the read has ended, so it includes what was chosen meanwhile.
    // Later taps don't run this again, and a keyword that is given up keeps its place.
    const chosen = controller.selectedKeywords;
    // Sorts a copy and keeps the given order among equal counts. If there are no frequencies, the
    // chain yields undefined, which becomes null below to set a failure apart from loading.
    const sorted = frequencies?.toSorted((a, b) => b.count - a.count);
    setKeywords(sorted?.filter(({ keyword }, place) => place < mostTags || chosen.includes(keyword)) ?? null);
  }, [controller]);
  useEffect(() => void read(), [read]);
  return { keywords, read };
}
