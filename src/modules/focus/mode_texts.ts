/*
 * Gives the two modes that can run a session their name, description, icon and theme colour, keyed
 * by the mode itself so that the holder of a running mode finds them directly.
 */
import DoNotDisturb from '@mui/icons-material/DoNotDisturb';
import HistoryToggleOff from '@mui/icons-material/HistoryToggleOff';
import { FocusMode } from '@/models/focus_log_model';

export type RunningMode = FocusMode.focus | FocusMode.doNotDisturb;

/** In the order in which they are offered. */
export const modeTexts = {
  [FocusMode.focus]: {
    name: '专注模式',
    text: '限制应用使用，专心学习',
    Icon: HistoryToggleOff,
    color: 'var(--mui-palette-primary-main)',
  },
  [FocusMode.doNotDisturb]: {
    name: '勿扰模式',
    text: '屏蔽通知干扰，保持专注',
    Icon: DoNotDisturb,
    color: 'var(--mui-palette-secondary-main)',
  },
} as const;
