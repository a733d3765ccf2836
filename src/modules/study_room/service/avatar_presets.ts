import { AvatarModel, AvatarType } from '@/models/avatar_model';

const joiner = '\u200D';

/** A man and a woman of each profession; the signs become one by the joiner between them. */
const people = ['🎓', '💻', '🎨', '🔬', '🏫'].flatMap((sign) => [`👨${joiner}${sign}`, `👩${joiner}${sign}`]);

const categories: Readonly<Record<string, { readonly name: string; readonly emoji: readonly string[] }>> = {
  people: { name: '人物头像', emoji: people },
  animals: { name: '动物头像', emoji: ['🐱', '🐶', '🐭', '🐹', '🐰', '🦊', '🐻', '🐼', '🐨', '🦉'] },
  anime: { name: '二次元/卡通', emoji: ['😊', '🤓', '😎', '🥳', '😌', '🤗', '😇', '🤭', '🧐', '🤖'] },
  plants: { name: '植物/自然', emoji: ['🌱', '🌵', '🌻', '🌹', '🌿', '🍄', '🌸', '🌺', '🌷', '🌾'] },
};

/** The avatars that a student can choose from. */
export class AvatarPresets {
  static getEmojiCategories(): string[] {
    return Object.keys(categories);
  }

  static getCategoryDisplayName(category: string): string {
    return categories[category]?.name ?? category;
  }

  static getEmojiAvatarsByCategory(category: string): AvatarModel[] {
    return (categories[category]?.emoji ?? []).map((emoji) => new AvatarModel(AvatarType.emoji, emoji, category));
  }
}
