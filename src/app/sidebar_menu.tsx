import AppRegistration from '@mui/icons-material/AppRegistration';
import AutoStoriesOutlined from '@mui/icons-material/AutoStoriesOutlined';
import DeviceHub from '@mui/icons-material/DeviceHub';
import Layers from '@mui/icons-material/Layers';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import type { ComponentType } from 'react';
import type { DrawerIndex } from '@/core/navigation_controller';
import styles from './sidebar_menu.module.css';

const entries: { label: string; Icon: ComponentType; index: DrawerIndex }[] = [
  { label: '笔记', Icon: AppRegistration, index: 'HOME' },
  { label: '题库', Icon: AutoStoriesOutlined, index: 'FlashcardSummary' },
  { label: '数据', Icon: DeviceHub, index: 'Statistcs' },
  { label: '工具', Icon: SettingsOutlined, index: 'Tools' },
  { label: '我的', Icon: Layers, index: 'Me' },
];

interface SidebarMenuProps {
  selectedIndex: DrawerIndex;
  onSelected: (index: DrawerIndex) => void;
}

export function SidebarMenu({ selectedIndex, onSelected }: SidebarMenuProps) {
  return (
    <div className={styles.menu}>
      <header className={styles.header}>
        <img className={styles.avatar} src="/images/userImage.png" alt="" />
        <div className={styles.title}>AI陪读</div>
      </header>
      <hr className={styles.line} />
      <div className={styles.entries}>
        {entries.map(({ label, Icon, index }) => (
          <button
            key={index}
            type="button"
            className={styles.entry}
            aria-current={index === selectedIndex ? 'page' : undefined}
            onClick={() => onSelected(index)}
          >
            <Icon />
            {label}
          </button>
        ))}
      </div>
    </div>
  );
}
