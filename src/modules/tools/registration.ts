import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import { Draft } from '@/core/drafts';
import type { FeatureRegistration } from '@/core/feature_registration';

declare module '@/core/routes' {
  interface AppRoutes {
    /** A study room shows one tool alone. The index is that of the tool to begin with: 1 for grades, 2 to calculate. */
    '/tools': Route<{ fromStudyRoom?: boolean; initialToolIndex?: number } | undefined>;
    '/grade-input': Route;
  }
  interface AppDestinations {
    Tools: true;
  }
}

const tools = async () => (await import('./tools_view')).page;

export const registration: FeatureRegistration = {
  routes: [
    { name: '/tools', load: tools },
    {
      name: '/grade-input',
      load: async () => {
        await Draft.stored('grades');
        return (await import('./grades/grade_input_view')).page;
      },
      transition: 'slide-left',
      duration: 300,
    },
  ],
  destinations: { Tools: { load: tools, drawer: { label: '工具', Icon: SettingsOutlined, place: 40 } } },
};
