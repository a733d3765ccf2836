// Joined emojis name their joiner: written invisibly, it gets lost on the way through editors and documents.
const list = (emojis: string): readonly string[] => emojis.split(' ');

/** Offered as "常用" until the student has picked one. */
export const defaultFrequentEmojis = list(
  '😊 😂 🥰 😍 😘 🤔 🙄 😮 😢 😭 😡 🥳 🤩 😎 🤓 😴 🥴 😷 🤒 👍 👋 🙏 💪 👏 🔥 ❤️ 💯 ✨ 🎉 🎊',
);

export const emojiCategories: Readonly<Record<string, readonly string[]>> = {
  学习: list('📚 📝 ✏️ 📖 🔍 💡 🧠 🤓 👨\u200d🎓 👩\u200d🎓 🎓 📊 📈 🧮 🔬 🧪 💻 ⌨️ 📄 ✅ ❌ ⭕ ❓ ❗ 💭 🗣️ 👥 🏫 🏆 🎯'),
  科目: list('🔢 📐 📏 🧮 🧪 🔬 🧫 🧬 🪐 🌍 🌎 🗺️ 🌋 📜 ⚔️ 🏛️ 📊 🧿 🎨 🎭 🎵 🎼 ⚽ 🏀 🏓 🥎 💻 📱 🔌 🧲'),
  心情: list('😀 😃 😄 😆 😅 🥹 😂 🙂 🙃 😉 😊 😇 😗 🥰 😍 🤩 😘 😋 🤨 🧐 😒 😤 🥺 😢 😭 😩 😠 😡 🤯 😳'),
  状态: list(
    '💤 🥱 😴 🤒 🤕 🤢 🤮 🤧 😵 🥵 🥶 😱 🥳 🤠 😎 🤓 👻 💩 🤡 👽 💪 💃 🕺 👨\u200d💻 👩\u200d💻 ' +
      '🙇\u200d♂️ 🙇\u200d♀️ 🤦\u200d♂️ 🤦\u200d♀️ 😶\u200d🌫️',
  ),
};
