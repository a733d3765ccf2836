import { optional, readText, type ValueMap } from './map_values';

export enum AvatarType {
  emoji = 'emoji',
  asset = 'asset',
}

/** How a student is shown in study rooms. */
export class AvatarModel {
  constructor(
    readonly type: AvatarType,
    /** The emoji itself, or the path of one of the application's pictures. */
    readonly value: string,
    /** The group of presets that it was chosen from. */
    readonly category: string | null = null,
  ) {}

  static fromJson(map: ValueMap): AvatarModel {
    const type = map.type === AvatarType.asset ? AvatarType.asset : AvatarType.emoji;
    return new AvatarModel(type, optional(map, 'value', readText) ?? '', optional(map, 'category', readText));
  }

  toJson() {
    return { type: this.type, value: this.value, category: this.category };
  }
}

/** Stands in wherever no avatar can be read. */
export const defaultAvatar = new AvatarModel(AvatarType.emoji, '😊', 'anime');
