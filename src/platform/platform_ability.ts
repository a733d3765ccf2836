/** An ability's abstract class with the object that has the ability. */
export type PlatformAbility = readonly [key: abstract new () => unknown, ability: object];
