/*
 * Shows an empty state whose button reads the keywords again. The icon and texts pass through
 * unchanged, while loadKeywordData is handed over detached and must work without its object.
 */
import Refresh from '@mui/icons-material/Refresh';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { EmptyState } from '@/widgets/empty_state';
import type { KeywordExplorerController } from './keyword_explorer_controller';

interface NothingToExploreProps {
  controller: KeywordExplorerController;
  icon: ReactNode;
  title: string;
  text: string;
}

export function NothingToExplore({ controller, ...texts }: NothingToExploreProps) {
  return (
    <EmptyState
      {...texts}
      action={
        <Button startIcon={<Refresh />} onClick={controller.loadKeywordData}>
          刷新
        </Button>
      }
    />
  );
}
