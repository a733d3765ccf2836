/*
 * Draws one tab for each tool in the controller's list. A tap only sets the controller's index;
 * the observer then redraws the bar with the new tab marked as current, so no selection is kept
 * here.
 */
import AssignmentOutlined from '@mui/icons-material/AssignmentOutlined';
import CalculateOutlined from '@mui/icons-material/CalculateOutlined';
import EventAvailableOutlined from '@mui/icons-material/EventAvailableOutlined';
import { observer } from 'mobx-react-lite';
import { registry } from '@/core/registry';
import { Haptics } from '@/platform/haptics';
import styles from './tools_bottom_bar.module.css';
import type { ToolsController } from './tools_controller';

/**
 * Looked up by the iconKey of a tool in ToolsController. A tool with a new key needs its entry
 * here too, or there is no component to render.
 */
const icons = { countdown: EventAvailableOutlined, grade: AssignmentOutlined, calculator: CalculateOutlined };

export const ToolsBottomBar = observer(({ controller }: { controller: ToolsController }) => (
  <nav className={styles.bar} aria-label="工具">
    {controller.tools.map(({ index, name, iconKey }) => {
      const Icon = icons[iconKey];
      return (
        <button
          key={index}
          type="button"
          className={styles.tab}
          aria-current={index === controller.currentIndex ? 'page' : undefined}
          onClick={() => {
            registry.find(Haptics).tap('selection');
            controller.switchTool(index);
          }}
        >
          <Icon />
          {name}
        </button>
      );
    })}
  </nav>
));
