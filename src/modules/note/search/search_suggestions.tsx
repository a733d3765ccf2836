/*
 * Offers something to tap while there is no search: past queries and recommended terms, or a guide
 * when there are neither. Both lists come from the controller, and a tapped chip hands its text
 * back to it to start a search. Removing and clearing go straight to the history, whose observed
 * list then redraws the chips.
 */
import Check from '@mui/icons-material/Check';
import History from '@mui/icons-material/History';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import Search from '@mui/icons-material/Search';
import TrendingUp from '@mui/icons-material/TrendingUp';
import Button from '@mui/material/Button';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { Chip } from '@/widgets/chips';
import { ignoreSecondTap } from '@/widgets/double_tap_guard';
import { EmptyState } from '@/widgets/empty_state';
import type { NoteSearchController } from './note_search_controller';
import contentStyles from './note_search_view.module.css';
import styles from './search_suggestions.module.css';

/** What to look for, before anything is typed. */
export const SearchSuggestions = observer(({ search }: { search: NoteSearchController }) => {
  // `repeatSearch` and `searchKeyword` are called without the controller in front, so they must
  // stay bound to it.
  const { history, recommendedTerms, repeatSearch, searchKeyword } = search;
  const clear = () => {
    // Clearing takes the whole section away, and the keywords below move up under the finger. The
    // second tap of a double tap would start a search there.
    ignoreSecondTap();
    history.clear();
  };
  // Missing terms are not the same as an empty list: `undefined === 0` is false, so the guide
  // waits until the terms are known to be none, and does not flash up before them.
  if (history.queries.length === 0 && recommendedTerms?.length === 0) return <Guide />;
  return (
    <div className={styles.suggestions}>
      {history.queries.length > 0 && (
        <Section icon={<History />} title="搜索历史" action={<Button onClick={clear}>清除</Button>}>
          {history.queries.map((query) => (
            <Chip key={query} onTap={() => void repeatSearch(query)} onRemove={() => history.remove(query)}>
              {query}
            </Chip>
          ))}
        </Section>
      )}
      {recommendedTerms && recommendedTerms.length > 0 && (
        <Section icon={<TrendingUp />} title="热门关键词">
          {recommendedTerms.map((term) => (
            <Chip key={term} color="var(--mui-palette-primary-main)" onTap={() => void searchKeyword(term)}>
              {term}
            </Chip>
          ))}
        </Section>
      )}
    </div>
  );
});

interface SectionProps {
  icon: ReactNode;
  title: string;
  action?: ReactNode;
  children: ReactNode;
}

/**
 * The label makes the section a region with a name, by which assistive technology and the tests
 * find it.
 */
function Section({ icon, title, action, children }: SectionProps) {
  return (
    <section className={styles.section} aria-label={title}>
      <header>
        {icon}
        <h2>{title}</h2>
        {action}
      </header>
      <div className={styles.chips}>{children}</div>
    </section>
  );
}

/**
 * Each tip is also its own React key, so no two may be alike.
 */
const tips = ['使用多个关键词可以缩小搜索范围', '搜索会自动查找相关的同义词', '可使用高级搜索指定搜索范围和排序方式'];

/**
 * Borrows the message style of the search page, so it is laid out like the message for a search
 * without results.
 */
function Guide() {
  return (
    <div className={contentStyles.message}>
      <EmptyState
        icon={<Search />}
        title="准备开始你的搜索之旅"
        text="在上方搜索框中输入关键词，搜索你的笔记内容、标签或其他相关信息"
        action={
          <div className={styles.tips}>
            <strong>
              <LightbulbOutlined />
              搜索技巧
            </strong>
            {tips.map((tip) => (
              <span key={tip}>
                <Check />
                {tip}
              </span>
            ))}
          </div>
        }
      />
    </div>
  );
}
