import { shuffled } from '@/base/shuffled';

const offered = 8;
const emojis = '😊 😂 🥰 😍 😘 🤔 🙄 😮 😢 😭 😡 🥳 🤩 😎 🤓 😴 🥴 😷 🤒 👍 👋 🙏 💪 👏 🔥 ❤️ 💯 ✨ 🎉 🎊'.split(' ');

/** The student's favourites first, then others by chance. */
export function chooseQuickEmojis(favourites: readonly string[]): string[] {
  return [...favourites, ...shuffled(emojis.filter((emoji) => !favourites.includes(emoji)))].slice(0, offered);
}
