/*
 * Shows the state of the voice chat as a card and offers the step that fits it. The status from
 * VoiceChatController selects the colour, the texts and the buttons: joining or retrying while not
 * connected, muting and leaving once connected. Taps go back to the controller, whose new status
 * draws the card again.
 */
import ErrorOutlined from '@mui/icons-material/ErrorOutlined';
import Mic from '@mui/icons-material/Mic';
import MicOff from '@mui/icons-material/MicOff';
import SettingsEthernet from '@mui/icons-material/SettingsEthernet';
import VoiceChat from '@mui/icons-material/VoiceChat';
import { observer } from 'mobx-react-lite';
import type { CSSProperties } from 'react';
import { useService } from '@/widgets/navigation/page_context';
import { WideButton } from '../study/wide_button';
import styles from './voice_chat_component.module.css';
import { VoiceChatController, type VoiceChatStatus } from './voice_chat_controller';

/**
 * Typed as a full record, so a status added later won't compile until it has a colour.
 */
const colors: Readonly<Record<VoiceChatStatus, string>> = {
  disconnected: '#8fa8b2',
  connecting: '#b08968',
  connected: '#7a9a7e',
  failed: '#8b5a52',
};
const green = 'rgb(96 128 100 / 0.9)';
const brown = 'rgb(146 107 74 / 0.9)';
const red = 'rgb(139 90 82 / 0.9)';
const grey = 'rgb(100 125 135 / 0.9)';

/** The way into the voice chat of a break, and out of it. */
export const VoiceChatComponent = observer(() => {
  const chat = useService(VoiceChatController);
  const { status, isMuted } = chat;
  // The controller is read inside describe() during the render, so MobX still tracks what it
  // reads. While connected, for example, a new talkerCount redraws the title.
  const { Icon, title, hint } = describe(chat);
  return (
    <section className={styles.card} style={{ '--status': colors[status] } as CSSProperties} aria-label="连麦">
      <div className={styles.status}>
        {Icon && (
          <span className={styles.badge}>
            <Icon />
          </span>
        )}
        <div>
          <h2>{title}</h2>
          {hint}
        </div>
      </div>
      <div className={styles.buttons}>
        {status === 'connected' ? (
          <>
            <WideButton
              icon={isMuted ? <MicOff /> : <Mic />}
              label={isMuted ? '开启麦克风' : '关闭麦克风'}
              color={isMuted ? red : green}
              onTap={chat.toggleMute}
            />
            <WideButton label="退出连麦" color={brown} onTap={chat.leaveVoiceChat} />
          </>
        ) : (
          <WideButton
            icon={<VoiceChat />}
            label={status === 'connecting' ? '正在连麦中...' : status === 'failed' ? '重新连接' : '加入连麦'}
            color={status === 'failed' ? grey : green}
            isBusy={status === 'connecting'}
            onTap={chat.joinVoiceChat}
          />
        )}
      </div>
    </section>
  );
});

/**
 * Without an Icon the badge is left out, as when disconnected. There is no default case, so each
 * status needs its own branch: a missing one would return undefined, and taking the result apart
 * would fail.
 */
function describe({ status, advice, isMuted, talkerCount }: VoiceChatController) {
  switch (status) {
    case 'disconnected':
      return { title: '休息时间可以和室友连麦了' };
    case 'connecting':
      return { Icon: SettingsEthernet, title: '连麦中...', hint: '正在连麦，请稍候...' };
    case 'failed':
      // The hint comes from the controller, which knows why it failed; the other states have fixed
      // texts.
      return { Icon: ErrorOutlined, title: '连麦失败', hint: advice };
    case 'connected':
      return {
        Icon: isMuted ? MicOff : Mic,
        title: `${talkerCount} 人已连麦`,
        hint: isMuted ? '麦克风已关闭，当前静音状态' : '麦克风已开启，可以开始说话',
      };
  }
}
