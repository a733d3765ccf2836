import { beforeEach, describe, expect, test } from 'vitest';
import { AmbiguousServiceError, ServiceRegistry } from './registry';

let events: string[] = [];

class Service {
  constructor(readonly label = 'service') {}
  onInit() {
    events.push(`init ${this.label}`);
  }
  onClose() {
    events.push(`close ${this.label}`);
  }
}
class Helper extends Service {}

let registry: ServiceRegistry;
beforeEach(() => {
  events = [];
  registry = new ServiceRegistry();
});

describe('registration', () => {
  test('a second registration changes nothing and is not started', () => {
    const first = registry.put(Service, new Service('a'), { permanent: true });
    expect(registry.put(Service, new Service('b'))).toBe(first);
    registry.lazyPut(Service, () => new Service('c'));
    expect(registry.find(Service)).toBe(first);
    expect(events).toEqual(['init a']);
  });

  test('a failed look-up names the missing class, its tag and who asked', () => {
    registry.lazyPut(Helper, () => new Helper(registry.find(Service).label));
    expect(() => registry.find(Helper)).toThrow('Service is not registered, asked for by Helper');
    expect(() => registry.openScope('/note').find(Service, 7)).toThrow(
      'Service (7) is not registered, asked for by /note',
    );
  });

  test('a circle of look-ups is named instead of overflowing', () => {
    registry.lazyPut(Service, () => new Service(registry.find(Helper).label));
    registry.lazyPut(Helper, () => new Helper(registry.find(Service).label));
    expect(() => registry.find(Service)).toThrow('Service → Helper → Service');
  });

  test('an object whose start fails is not registered, but its factory is asked again', () => {
    class Failing {
      constructor(readonly isReady = false) {}
      onInit() {
        if (!this.isReady) throw new Error('no');
      }
    }
    expect(() => registry.put(Failing, new Failing())).toThrow('no');
    expect(registry.isRegistered(Failing)).toBe(false);
    let attempts = 0;
    registry.lazyPut(Failing, () => new Failing(++attempts > 1));
    expect(() => registry.find(Failing)).toThrow('no');
    expect(registry.find(Failing).isReady).toBe(true);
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
    class Gone extends Ready {}
    page.run(() => registry.put(Gone, new Gone('gone')));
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
    expect(() => registry.openScope('third').find(Service)).toThrow(AmbiguousServiceError);
    expect(registry.isRegistered(Service)).toBe(true);
    second.close();
    expect(second.isClosed).toBe(true);
    expect(registry.find(Service).label).toBe('a');
    first.close();
    expect(registry.isRegistered(Service)).toBe(false);
    expect(events).toEqual(['init a', 'init b', 'close b', 'close a']);
  });

  test('permanent registrations made while a page is built outlive it', () => {
    const page = registry.openScope('page');
    page.run(() => registry.put(Service, new Service('kept'), { permanent: true }));
    page.close();
    expect(registry.find(Service).label).toBe('kept');
  });

  test('what stands under a tag lives until the last page that joined the tag', () => {
    const first = registry.openScope('first');
    const second = registry.openScope('second');
    const other = registry.openScope('other');
    first.run(() => registry.ensure(Service, () => new Service('note 7'), { tag: 7 }));
    other.run(() => registry.ensure(Service, () => new Service('note 8'), { tag: 8 }));
    expect(second.run(() => registry.ensure(Service, () => new Service('again'), { tag: 7 })).label).toBe('note 7');
    first.close();
    expect(registry.find(Service, 7).label).toBe('note 7');
    second.close();
    expect(registry.isRegistered(Service, 7)).toBe(false);
    expect(registry.find(Service, 8).label).toBe('note 8');
    expect(events.filter((event) => event.startsWith('close'))).toEqual(['close note 7']);
  });

  test('a lazy object ends with the last page that used it; only a re-creatable one comes back', () => {
    let made = 0;
    registry.lazyPut(Service, () => new Service(`made ${++made}`), { recreatable: true });
    registry.lazyPut(Helper, () => new Helper('once'));
    const first = registry.openScope('first');
    const second = registry.openScope('second');
    first.find(Service);
    first.find(Helper);
    expect(second.find(Service).label).toBe('made 1');
    first.close();
    expect(second.find(Service).label).toBe('made 1');
    expect(registry.isRegistered(Helper)).toBe(false);
    second.close();
    expect(registry.find(Service).label).toBe('made 2');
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
      registry.put(Failing, new Failing());
    });
    page.close();
    expect(events).toEqual(['init a', 'close a']);
  });
});
