/** What a page takes when it is opened, and what it answers when it is left. */
export interface Route<Arguments = undefined, Result = unknown> {
  arguments: Arguments;
  result: Result;
}

/** Every named page. The features declare theirs here from their own `registration.ts`. */
export interface AppRoutes {
  '/': Route;
}

/** Every main page, below the drawer. The features declare theirs here, too. */
export interface AppDestinations {
  HOME: true;
}

export type RouteName = keyof AppRoutes;
export type ArgumentsOf<Name extends RouteName> = AppRoutes[Name]['arguments'];
export type ResultOf<Name extends RouteName> = AppRoutes[Name]['result'];

/** "/room/:id" becomes "/room/" with any text behind it. */
type Filled<Name extends string> = Name extends `${infer Start}/:${infer Parameter}`
  ? Parameter extends `${string}/${infer Rest}`
    ? `${Start}/${string}/${Filled<Rest>}`
    : `${Start}/${string}`
  : Name;

/** What a page is opened by: the route's name with its path parameters filled in. */
export type RoutePath = { [Name in RouteName]: Filled<Name> }[RouteName];

export type RouteAt<Path extends RoutePath> = Path extends RouteName
  ? Path
  : { [Name in RouteName]: Path extends Filled<Name> ? Name : never }[RouteName];
