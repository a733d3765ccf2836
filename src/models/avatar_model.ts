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
  ) {}
}
