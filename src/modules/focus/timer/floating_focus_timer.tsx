import { when } from 'mobx';
import { type FloatingEntry, navigator } from '@/core/navigator';
import { registry } from '@/core/registry';
import { FocusAssistantController } from '../focus_assistant_controller';
import { FocusClock } from './focus_clock';

let entry: FloatingEntry | null = null;

/** The clock of the running session, above all pages. */
export class FloatingFocusTimer {
  /** Leaves by itself when the session ends. Without a session, or when it is there already, nothing happens. */
  static show(): void {
    const focus = registry.find(FocusAssistantController);
    if (!focus.hasTimeLeft || (entry && navigator.floating.includes(entry))) return;
    const shown = navigator.addFloating(() => <FocusClock focus={focus} />);
    entry = shown;
    when(() => !focus.hasTimeLeft, shown.close);
  }

  /** For pages that show the time themselves. */
  static hide(): void {
    entry?.close();
  }
}
