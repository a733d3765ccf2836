/*
 * Gathers the chat's colours, fonts, boxes and button looks as plain objects. Most colours are a
 * light-dark pair, so the browser chooses by the colour scheme and no view has to render again for
 * it. Views use an object directly as a style or pass it through styleVariables, which flattens it
 * into custom properties for a CSS module. Icons are named by code points that chatGlyphs turns
 * into components.
 */
import type { CSSProperties } from 'react';
import type { ChatGlyph } from './chat_glyphs';

/*
 * How the chat looks. What is no single colour or icon are CSS properties: a view takes them as its `style`, or hands
 * them to its CSS module by `styleVariables`.
 */

const role = (name: string) => `var(--mui-palette-scheme-${name})`;
/**
 * The first colour is for the light scheme, the second for the dark one, where the theme's own
 * role takes over.
 */
const ink = `light-dark(#2f2f2f, ${role('onSurface')})`;
const pale = `light-dark(#f5f5f5, ${role('surfaceContainerHighest')})`;

/**
 * Sizes are given in pixels and written in rem, so 14 becomes 0.875rem and grows with the root
 * font size.
 */
const text = (size: number, lineHeight: number, color: string): CSSProperties => ({
  font: `400 ${size / 16}rem/${lineHeight} Roboto, sans-serif`,
  color,
});

/** A round button. */
export interface ActionButtonStyle {
  /**
   * Limited to the keys of chatGlyphs, so a code without a picture doesn't compile.
   */
  icon: ChatGlyph;
  iconColor: string;
  circleColor: string;
  /** Names the button, and explains it after a long press. */
  text: string;
}

/**
 * Named after the circle as it looks in the light scheme. In the dark scheme the inverse roles
 * turn it into the opposite.
 */
const dark = {
  iconColor: `light-dark(#fff, ${role('inverseOnSurface')})`,
  circleColor: `light-dark(#2f2f2f, ${role('inverseSurface')})`,
};
const light = { iconColor: ink, circleColor: pale };

/**
 * satisfies checks each entry against ActionButtonStyle, while as const keeps the exact names and
 * codes for those who use them.
 */
export const actionButtonStyles = {
  stop: { icon: 59396, text: '停止', ...light },
  close: { icon: 59398, text: '关闭', ...dark },
  cancel: { icon: 59398, text: '取消', ...dark },
  copy: { icon: 59402, text: '复制到剪贴板', ...dark },
  edit: { icon: 59401, text: '编辑消息', ...dark },
  record: { icon: 59397, text: '录音', ...light },
  submit: { icon: 59392, text: '发送消息', ...dark },
} as const satisfies Record<string, ActionButtonStyle>;

/**
 * Has no light-dark pairs, so it looks the same in both schemes.
 */
export const tooltipStyle = {
  ...text(14, 1.3, 'rgb(255 255 255 / 0.9)'),
  background: '#535353',
  borderRadius: '4px',
} satisfies CSSProperties;

export const userMessageStyle = {
  text: text(16, 1.4, `light-dark(#2f2f2f, ${role('onPrimaryContainer')})`),
  decoration: {
    background: `light-dark(#e8f3ff, ${role('primaryContainer')})`,
    borderRadius: '20px 0 20px 20px',
  },
};

/**
 * The cast keeps the code a ChatGlyph; in an object without as const it would widen to number and
 * no longer serve as a key of chatGlyphs.
 */
export const llmMessageStyle = {
  icon: 59393 as ChatGlyph,
  iconColor: ink,
  iconDecoration: { background: `light-dark(#e5e5e5, ${role('surfaceContainerHighest')})`, borderRadius: '50%' },
  decoration: {
    background: `light-dark(#fff, ${role('surfaceContainerHigh')})`,
    border: `1px solid light-dark(#e8eaed, ${role('outlineVariant')})`,
    borderRadius: '4px 18px 18px 18px',
    boxShadow: '0 1px 8px rgb(0 0 0 / 0.03)',
  },
};

const inputBox: CSSProperties = {
  background: `light-dark(#fff, ${role('surfaceContainerHigh')})`,
  border: '0.5px solid light-dark(rgb(0 0 0 / 0.1), rgb(255 255 255 / 0.16))',
  borderRadius: '22px',
  boxShadow: '0 2px 8px -1px rgb(0 0 0 / 0.07), 0 1px 4px rgb(0 0 0 / 0.03)',
};

/** The whole input bar. */
export const getContainerDecoration = (isDark: boolean): CSSProperties =>
  isDark
    ? {
        background: '#1e1e1e',
        border: 'solid rgb(255 255 255 / 0.1)',
        borderWidth: '1px 1px 0',
        borderTopColor: 'rgb(255 255 255 / 0.15)',
        borderRadius: '28px 28px 0 0',
        boxShadow: '0 -8px 20px -4px rgb(255 255 255 / 0.04), 0 -2px 8px rgb(255 255 255 / 0.02)',
      }
    : {
        background: 'linear-gradient(#fff, #f8f9fa 50%, #f5f6f7)',
        borderTop: '0.5px solid rgb(0 0 0 / 0.08)',
        boxShadow: '0 -8px 20px -4px rgb(0 0 0 / 0.1), 0 -2px 8px rgb(0 0 0 / 0.04)',
      };

/**
 * The active box replaces only border and shadow. Background and radius come from inputBox, so a
 * change there reaches both states.
 */
export const chatInputStyle = {
  text: text(14, 1.4, `light-dark(#2c3e50, ${role('onSurface')})`),
  hintText: '学习的问题都可以问我喔...',
  decoration: inputBox,
  activeDecoration: {
    ...inputBox,
    border: '1.5px solid rgb(52 152 219 / 0.8)',
    boxShadow: '0 2px 12px -2px rgb(52 152 219 / 0.1), 0 1px 4px rgb(52 152 219 / 0.04)',
  },
};

export const fileAttachmentStyle = {
  icon: 59395 as ChatGlyph,
  iconColor: ink,
  iconDecoration: { background: `light-dark(#cacaca, ${role('surfaceContainerHigh')})`, borderRadius: '8px' },
  decoration: { background: pale, borderRadius: '12px' },
  fileName: text(14, 1.3, ink),
  fileType: text(14, 1.3, `light-dark(#cacaca, ${role('onSurfaceVariant')})`),
};

/** Hands a style to a CSS module: `{ text: { color } }` becomes `var(--text-color)`. */
export function styleVariables(style: object, prefix = '-'): CSSProperties {
  // Nested objects are flattened by recursion, with the variable's name so far as the new prefix.
  // For { text: { color } } the first round makes --text and the second --text-color. Names keep
  // their capitals: iconColor becomes --iconColor.
  return Object.fromEntries(
    Object.entries(style).flatMap(([name, value]) => {
      const variable = `${prefix}-${name}`;
      // Values must not be null, since typeof null is 'object' as well and Object.entries would
      // throw on it.
      return typeof value === 'object' ? Object.entries(styleVariables(value, variable)) : [[variable, value]];
    }),
  );
}
