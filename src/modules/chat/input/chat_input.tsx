/*
 * Draws the input bar and decides what its one button does. The text and photos live in the
 * ComposedMessage service, the recording in a SpeechInput made for this bar, and both together
 * with onCancelMessage give the input state. Typed and spoken words end up in the same composed
 * text, which comes back into the field as its value. Sending goes through composed.whole(), so
 * that photos still being read go along.
 */
import { useTheme } from '@mui/material/styles';
import { reaction } from 'mobx';
import { observer } from 'mobx-react-lite';
import { type RefObject, useEffect, useReducer, useRef, useState } from 'react';
import { navigator } from '@/core/navigator';
import type { Attachment } from '@/models/chat_message';
import { formatTime } from '@/modules/focus/timer/focus_times';
import { AppLifecycle } from '@/platform/app_lifecycle';
import { usePage, useService } from '@/widgets/navigation/page_context';
import { submitOnEnter } from '@/widgets/submit_on_enter';
import { useFieldHeight } from '@/widgets/use_field_height';
import { actionButtonStyles, chatInputStyle, getContainerDecoration, styleVariables } from '../styles/chat_styles';
import { ActionButton } from './action_button';
import { AttachmentActionBar } from './attachment_action_bar';
import { AttachmentsView } from './attachments_view';
import styles from './chat_input.module.css';
import { ComposedMessage } from './composed_message';
import { InputButton, type InputState } from './input_button';
import { SpeechInput } from './speech_input';

interface ChatInputProps {
  /** Sends the question, and clears what was composed once it is on its way. */
  onSendMessage: (text: string, attachments: readonly Attachment[]) => void;
  /** Only while a question is being asked in other words. */
  onCancelEdit?: () => void;
  /** Only while an answer grows. */
  onCancelMessage?: () => void;
}

const fieldVariables = styleVariables(chatInputStyle);

/** Where the student writes, speaks or photographs a question. */
export const ChatInput = observer(({ onSendMessage, onCancelEdit, onCancelMessage }: ChatInputProps) => {
  const composed = useService(ComposedMessage);
  const speech = useSpeech(composed);
  const field = useRef<HTMLTextAreaElement>(null);
  const isDark = useTheme().palette.mode === 'dark';
  // Trimmed only to choose the button. The field itself shows the text as it was written.
  const text = composed.text.trim();
  // The order counts. A recording can be stopped even while an answer grows, and a growing answer
  // can be cancelled even while speech is being recognised. Photos without text leave the button
  // at recording.
  const inputState = (): InputState => {
    if (speech.state === 'listening') return 'isRecording';
    if (onCancelMessage) return 'canCancelPrompt';
    if (speech.state === 'recognising') return 'canCancelStt';
    return text ? 'canSubmitPrompt' : 'canStt';
  };
  // There is no entry for canCancelStt, during which InputButton shows a spinner instead of a
  // button.
  const actions = {
    canSubmitPrompt: () => {
      // The text is read again after the waiting, so what the student changed meanwhile is what
      // gets sent. The inner names hide the outer text on purpose of that.
      void composed.whole().then(({ text, attachments }) => {
        // The student may have taken it back while its photos were still being read.
        if (text) onSendMessage(text, attachments);
      });
      // The field is there: only listening replaces it, and then the state would be isRecording.
      // The same holds for canCancelPrompt.
      field.current!.focus();
    },
    canCancelPrompt: () => {
      onCancelMessage?.();
      field.current!.focus();
    },
    canStt: speech.start,
    isRecording: speech.stop,
  };
  return (
    <div className={styles.bar} style={getContainerDecoration(isDark)}>
      <AttachmentsView attachments={composed.attachments} onRemove={composed.removeAttachment} />
      <div className={styles.row}>
        <AttachmentActionBar onAttachments={composed.addAttachments} />
        <div className={styles.box} style={fieldVariables} data-editing={onCancelEdit !== undefined || undefined}>
          {speech.state === 'listening' ? (
            <RecordingTime />
          ) : (
            <ChatTextField
              field={field}
              text={composed.text}
              onChange={composed.write}
              onSubmit={() => inputState() === 'canSubmitPrompt' && actions.canSubmitPrompt()}
            />
          )}
          {onCancelEdit && (
            <div className={styles.editing}>
              正在编辑
              <ActionButton style={actionButtonStyles.cancel} size={16} onTap={onCancelEdit} />
            </div>
          )}
        </div>
        <InputButton state={inputState()} actions={actions} />
      </div>
    </div>
  );
});

interface ChatTextFieldProps {
  field: RefObject<HTMLTextAreaElement | null>;
  text: string;
  onChange: (text: string) => void;
  /**
   * Enter may ask for this in any state. ChatInput ignores it unless a question can be submitted,
   * so nothing is sent while an answer grows.
   */
  onSubmit: () => void;
}

function ChatTextField({ field, text, onChange, onSubmit }: ChatTextFieldProps) {
  // The last text known to come from the keyboard or to have been scrolled to already. A ref,
  // since a change of it needs no redraw.
  const typed = useRef('');
  useFieldHeight(field);
  useEffect(() => {
    // The field is mounted anew after each recording, because the timer has stood in its place.
    // The caret then goes behind the last character, ready for more.
    const { length } = field.current!.value;
    field.current!.setSelectionRange(length, length);
    field.current!.focus({ preventScroll: true });
  }, [field]);
  // What was spoken or proposed shows its end, where the student writes on.
  useEffect(() => {
    // After typing both are equal and the scroll position stays, so editing in the middle doesn't
    // jump. Dictated or restored text differs and is scrolled to its end.
    if (text !== typed.current) field.current!.scrollTop = field.current!.scrollHeight;
    typed.current = text;
  }, [field, text]);
  return (
    <textarea
      translate="no"
      data-shown="as-question"
      ref={field}
      rows={1}
      className={styles.field}
      placeholder={chatInputStyle.hintText}
      value={text}
      onChange={({ target }) => {
        typed.current = target.value;
        onChange(target.value);
      }}
      onKeyDown={submitOnEnter(onSubmit)}
    />
  );
}

/** The time since it is on the screen. */
function RecordingTime() {
  // The function runs on the first render only, so redraws keep the same start. performance.now()
  // doesn't jump when the clock of the device is set.
  const [start] = useState(() => performance.now());
  // The count is never read. It only has to change for React to draw the time again.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    // Four redraws a second, so that a new second shows up about a quarter of a second late at
    // most.
    const timer = setInterval(redraw, 250);
    return () => clearInterval(timer);
  }, []);
  return (
    <div role="timer" className={styles.time}>
      {formatTime(performance.now() - start)}
    </div>
  );
}

/** Whoever doesn't see the bar any more doesn't speak to it either. */
function useSpeech(composed: ComposedMessage): SpeechInput {
  const page = usePage();
  const lifecycle = useService(AppLifecycle);
  // One SpeechInput for as long as the bar is mounted. Its own check against a second start relies
  // on that.
  const [speech] = useState(() => new SpeechInput(composed));
  useEffect(() => {
    // A reaction acts only when the result changes, so nothing is abandoned at mounting, only on
    // going out of sight.
    const stopWatching = reaction(
      () => lifecycle.isInForeground && navigator.topPage === page,
      (isSeen) => {
        if (!isSeen) speech.abandon();
      },
    );
    // Unmounting ends the recording too, since the reaction no longer watches by then.
    return () => {
      stopWatching();
      speech.abandon();
    };
  }, [page, lifecycle, speech]);
  return speech;
}
