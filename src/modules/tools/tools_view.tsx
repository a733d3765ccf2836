/*
 * Shows the current tool as a page, with its name as the title, its view as the body and its own
 * action beside the title. The index lives in the shared ToolsController: the page's binding may
 * set it from the route's arguments, the bottom bar changes it, and the observer then picks view
 * and action anew. A page opened from a study room has no bottom bar and so offers no other tool.
 */
import History from '@mui/icons-material/History';
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';
import { navigator, type PageDefinition, type PageOf } from '@/core/navigator';
import { registry } from '@/core/registry';
import { CountdownHomePage } from '@/modules/countdown/home/countdown_home_page';
import { AppPage } from '@/widgets/app_page';
import { useDoubleTapGuard } from '@/widgets/double_tap_guard';
import { FloatingSeat } from '@/widgets/floating/floating_seat';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { CalculatorToolWidget } from './calculator/calculator_tool_widget';
import { GradeToolController } from './grades/grade_tool_controller';
import { GradeToolWidget } from './grades/grade_tool_widget';
import { ToolsBottomBar } from './tools_bottom_bar';
import { ToolsController } from './tools_controller';
import styles from './tools_view.module.css';

function TimeWallButton() {
  return (
    <Tooltip title="时光墙">
      <IconButton style={{ color: '#6366F1' }} onClick={() => navigator.toNamed('/time-wall')}>
        <History />
      </IconButton>
    </Tooltip>
  );
}

const PrivacyButton = observer(() => {
  const { isPrivacyMode, togglePrivacyMode } = useService(GradeToolController);
  // "完成" had this place until the scores were saved, and the student may not have waited.
  const guard = useDoubleTapGuard(`${isPrivacyMode} ${navigator.topPage?.id}`, 500);
  // The guard listens in the capture phase, so it sees a click before togglePrivacyMode does and
  // can hold it back.
  return (
    <Tooltip title={isPrivacyMode ? '显示成绩' : '隐藏成绩'}>
      <IconButton
        style={{ color: isPrivacyMode ? '#F59E0B' : '#64748B' }}
        onClickCapture={guard}
        onClick={togglePrivacyMode}
      >
        {isPrivacyMode ? <VisibilityOffOutlined /> : <VisibilityOutlined />}
      </IconButton>
    </Tooltip>
  );
});

interface Tool {
  View: ComponentType;
  Action?: ComponentType;
}

/** By their place among the tools. */
const tools: readonly Tool[] = [
  { View: CountdownHomePage, Action: TimeWallButton },
  { View: GradeToolWidget, Action: PrivacyButton },
  { View: CalculatorToolWidget, Action: FloatingSeat },
];

/** The study tools, one at a time. A study room opens one of them alone. */
const ToolsView = observer(() => {
  const isFromStudyRoom = usePage<'/tools'>().arguments?.fromStudyRoom;
  const controller = useService(ToolsController);
  // The index counts in this table and in ToolsController.tools alike, so both need the same order
  // and length. At 1 the title is "记成绩" and the view GradeToolWidget. As switchTool ignores an
  // index without a tool, the lookup finds an entry as long as the two agree.
  const { View, Action } = tools[controller.currentIndex]!;
  return (
    <AppPage
      title={controller.currentToolName}
      actions={Action && <Action />}
      footer={!isFromStudyRoom && <ToolsBottomBar controller={controller} />}
      className={isFromStudyRoom ? styles.inRoom : undefined}
      isFixed
    >
      <View />
    </AppPage>
  );
});

export const page: PageDefinition<PageOf<'/tools'>> = {
  view: ToolsView,
  binding: ({ arguments: options }) => {
    // Compared with undefined because 0 is a real choice, the countdown. Without an index the tool
    // that was shown last stays, as the controller outlives the page.
    const index = options?.initialToolIndex;
    if (index !== undefined) registry.find(ToolsController).switchTool(index);
  },
};
