/*
 * Exercises the registry through small classes that write their start and end into a shared event
 * log, so that a test can compare the order as well as the fact. Classes with a `lives` field are
 * made by their first look-up, while the others have to be put. Local classes look up through the
 * `registry` variable from their fields or `onInit`, which is how one object comes to use another.
 * Pages are opened and closed by hand, and what is still registered afterwards shows who kept what
 * alive.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { AmbiguousServiceError, ServiceRegistry } from './registry';

let events: string[] = [];

/**
 * It has no `lives`, so a look-up fails until someone puts one. Subclasses add `lives` and keep
 * the logging.
 */
class Service {
  constructor(readonly label = 'service') {}
  onInit() {
    events.push(`init ${this.label}`);
  }
  onClose() {
    events.push(`close ${this.label}`);
  }
}

let registry: ServiceRegistry;
// The variable is read when a look-up runs, so classes declared inside a test meet the registry
// made here for that test.
beforeEach(() => {
  events = [];
  registry = new ServiceRegistry();
});

describe('registration', () => {
  test('a second registration changes nothing and is not started', () => {
    const first = registry.put(Service, new Service('a'), { permanent: true });
    expect(registry.put(Service, new Service('b'))).toBe(first);
    expect(registry.find(Service)).toBe(first);
    // The second object was dropped before its `onInit`, hence no 'init b'.
    expect(events).toEqual(['init a']);
  });

  test('a failed look-up names the missing class, its tag and who asked', () => {
    class Asking {
      static readonly lives = 'always';
      readonly label = registry.find(Service).label;
    }
    // The asker is the object that is just being made; where none is, as in the next check, it is
    // the name of the current page.
    expect(() => registry.find(Asking)).toThrow('Service is not registered, asked for by Asking');
    expect(() => registry.openScope('/note').find(Service, 7)).toThrow(
      'Service (7) is not registered, asked for by /note',
    );
  });

  test('a circle of look-ups is named instead of overflowing', () => {
    class First {
      static readonly lives = 'always';
      readonly second: unknown = registry.find(Second);
    }
    class Second {
      static readonly lives = 'always';
      readonly first: unknown = registry.find(First);
    }
    // First is registered before its constructor runs, so the look-up from Second finds it
    // unfinished and throws with the chain of starting objects instead of making another First.
    expect(() => registry.find(First)).toThrow('First → Second → First');
  });

  test('an object whose start fails is not registered, and the next look-up may have more luck', () => {
    let attempts = 0;
    class Failing {
      static readonly lives = 'always';
      readonly attempt = ++attempts;
      onInit() {
        if (this.attempt < 3) throw new Error('no');
      }
    }
    // The counter rises with each construction: `put` uses up attempt 1, the first look-up makes
    // and forgets attempt 2, and the second look-up makes attempt 3, the first that may start.
    expect(() => registry.put(Failing, new Failing())).toThrow('no');
    expect(registry.isRegistered(Failing)).toBe(false);
    expect(() => registry.find(Failing)).toThrow('no');
    expect(registry.find(Failing).attempt).toBe(3);
  });

  test('onReady runs later, and never after the end', async () => {
    const ready: string[] = [];
    class Ready {
      constructor(readonly label: string) {}
      onReady() {
        ready.push(this.label);
      }
    }
    registry.put(Ready, new Ready('kept'));
    const page = registry.openScope('page');
    // A subclass is a key of its own. Under Ready itself, `put` would return the application's
    // 'kept' and the page would own nothing.
    class Gone extends Ready {}
    page.run(() => registry.put(Gone, new Gone('gone')));
    // The page closes before the delayed callback runs. Ending the object clears `isCreated`,
    // which the callback checks before it calls `onReady`.
    page.close();
    expect(ready).toEqual([]);
    await new Promise((resolve) => setTimeout(resolve, 5));
    expect(ready).toEqual(['kept']);
  });
});

describe('pages', () => {
  test('each page meets its own object first, and it ends with the page', () => {
    const first = registry.openScope('first');
    const second = registry.openScope('second');
    first.run(() => registry.put(Service, new Service('a')));
    second.run(() => registry.put(Service, new Service('b')));
    expect(first.find(Service).label).toBe('a');
    expect(second.find(Service).label).toBe('b');
    // Neither is the one that is meant.
    expect(() => registry.find(Service)).toThrow('Service is held by several pages (first, second)');
    // The third page has no Service of its own and the application has none either, so both other
    // pages are candidates, just as for a look-up outside pages.
    expect(() => registry.openScope('third').find(Service)).toThrow(AmbiguousServiceError);
    expect(registry.isRegistered(Service)).toBe(true);
    second.close();
    expect(second.isClosed).toBe(true);
    // With one page left holding the class, the look-up is no longer ambiguous, even from outside
    // that page.
    expect(registry.find(Service).label).toBe('a');
    first.close();
    expect(registry.isRegistered(Service)).toBe(false);
    expect(events).toEqual(['init a', 'init b', 'close b', 'close a']);
  });

  test('permanent registrations made while a page is built outlive it', () => {
    const page = registry.openScope('page');
    // `permanent` passes over the current page and registers with the application, so closing the
    // page finds nothing of its own to end.
    page.run(() => registry.put(Service, new Service('kept'), { permanent: true }));
    page.close();
    expect(registry.find(Service).label).toBe('kept');
  });

  test('what stands under a tag lives until the last page that asked for it', () => {
    class OfNote extends Service {
      static readonly lives = 'whilePagesUseIt';
      constructor(id: number) {
        super(`note ${id}`);
      }
    }
    const first = registry.openScope('first');
    const second = registry.openScope('second');
    const other = registry.openScope('other');
    expect(first.find(OfNote, 7).label).toBe('note 7');
    other.find(OfNote, 8);
    // Both pages are now holders of the same note 7; note 8 is a separate registration held by the
    // third page.
    expect(second.find(OfNote, 7)).toBe(first.find(OfNote, 7));
    first.close();
    // A look-up outside pages adds no holder to an existing object, so this one does not keep note
    // 7 alive past the second page.
    expect(registry.find(OfNote, 7).label).toBe('note 7');
    second.close();
    expect(registry.isRegistered(OfNote, 7)).toBe(false);
    expect(registry.find(OfNote, 8).label).toBe('note 8');
    expect(events.filter((event) => event.startsWith('close'))).toEqual(['close note 7']);
    // The constructor declares one parameter and no tag is given, so the registry refuses before
    // it constructs anything.
    expect(() => registry.find(OfNote)).toThrow("OfNote can't be made without its arguments");
  });

  test('a class says how long it lives; what an object uses lives as long as the object', () => {
    let made = 0;
    class Shared extends Service {
      static readonly lives = 'whilePagesUseIt';
      constructor() {
        super(`shared ${++made}`);
      }
    }
    class Session {
      static readonly lives = 'whilePagesUseIt';
      readonly shared = registry.find(Shared);
    }
    class Lasting {
      static readonly lives = 'always';
      onInit() {
        registry.find(Shared);
      }
    }
    const first = registry.openScope('first');
    const second = registry.openScope('second');
    expect(first.find(Session)).toBe(second.find(Session));
    first.close();
    // Shared was looked up by Session, not by a page, so until now it had no holder and survived
    // the first page only because Session, still held by the second, uses it.
    expect(second.find(Shared).label).toBe('shared 1');
    second.close();
    expect(registry.isRegistered(Session)).toBe(false);
    expect(registry.isRegistered(Shared)).toBe(false);

    const third = registry.openScope('third');
    third.find(Lasting);
    third.close();
    // Lasting is held by the application and looked Shared up during `onInit`, which counts as
    // use, so the new Shared stays although no page holds it.
    expect(registry.find(Shared).label).toBe('shared 2');
    expect(registry.isRegistered(Lasting)).toBe(true);
    expect(events).toEqual(['init shared 1', 'close shared 1', 'init shared 2']);
  });

  test('what an object uses ends with it and never before it, also what stands under a tag or was there earlier', () => {
    class Used extends Service {
      static readonly lives = 'whilePagesUseIt';
      /**
       * The default value keeps the constructor's declared length at 0, so the class can be made
       * both without a tag and with one.
       */
      constructor(tag: number | '' = '') {
        super(`used ${tag}`.trim());
      }
    }
    class User extends Service {
      static readonly lives = 'whilePagesUseIt';
      readonly used = [registry.find(Used), registry.find(Used, 7)];
      constructor() {
        super('user');
      }
    }
    const first = registry.openScope('first');
    const second = registry.openScope('second');
    // The untagged Used exists before its user and is held by the first page alone; once that page
    // closes, only its use by User keeps it.
    first.find(Used);
    second.find(User);
    first.close();
    // Emptied after the first page has closed: had that already ended the untagged Used, 'close
    // used' would be absent from the list below.
    events = [];
    second.close();
    expect(events).toEqual(['close user', 'close used 7', 'close used']);
  });

  test('what the application itself holds outlives the objects of pages that use it', () => {
    const service = registry.put(Service, new Service('lasting'), { permanent: true });
    class User {
      static readonly lives = 'whilePagesUseIt';
      readonly service = registry.find(Service);
    }
    const page = registry.openScope('page');
    page.find(User);
    // User loses its last holder and ends. Service is reached as something User uses, but the
    // application holds it, so it is passed over.
    page.close();
    expect(registry.isRegistered(User)).toBe(false);
    expect(registry.find(Service)).toBe(service);
  });

  test('what is asked for through a closed page ends with the next one', () => {
    class Late extends Service {
      static readonly lives = 'whilePagesUseIt';
      constructor() {
        super('late');
      }
    }
    const closed = registry.openScope('closed');
    closed.close();
    // A closed page is not recorded as a holder, since it will not close again to release the
    // object. Late therefore starts with no holder at all.
    const late = closed.find(Late);
    expect(registry.find(Late)).toBe(late);
    // Closing a page ends whatever the application's scope keeps without a holder or a user, even
    // if this page never asked for it.
    registry.openScope('next').close();
    expect(events).toEqual(['init late', 'close late']);
  });

  test("an object that outlives a page never gets hold of the page's own", () => {
    class Lasting {
      static readonly lives = 'always';
      readonly service = registry.find(Service);
    }
    const page = registry.openScope('page');
    page.run(() => registry.put(Service, new Service()));
    // While an object is being made, look-ups skip the pages and see only the application's
    // registrations; otherwise Lasting would keep a Service that ends with the page.
    expect(() => page.find(Lasting)).toThrow('Service is not registered, asked for by Lasting');
  });

  test('a failing onClose does not keep the others alive', () => {
    class Failing {
      onClose() {
        throw new Error('no');
      }
    }
    const page = registry.openScope('page');
    page.run(() => {
      registry.put(Service, new Service('a'));
      // Registered last, it is ended first, so its error comes before Service has had its turn;
      // 'close a' proves that the loop went on.
      registry.put(Failing, new Failing());
    });
    page.close();
    expect(events).toEqual(['init a', 'close a']);
  });
});
