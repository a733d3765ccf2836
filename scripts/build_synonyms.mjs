import { readdirSync, readFileSync } from 'node:fs';

const folder = new URL('../assets/synonyms/', import.meta.url);
const served = 'data/synonyms.db';

/** A search uses a core word with at most seven others. */
const maxWords = 8;

/**
 * The groups of all lists, the core word first. Refuses what would spoil a search: a word in two groups, and short
 * Latin words, which are found inside too many others.
 */
function readSynonyms() {
  const places = new Map();
  const groups = [];
  for (const name of readdirSync(folder).sort()) {
    const lines = readFileSync(new URL(name, folder), 'utf8').split(/\r?\n/);
    for (const [index, line] of lines.entries()) {
      if (line.trim() === '' || line.startsWith('#')) continue;
      const place = `assets/synonyms/${name}:${index + 1}`;
      const words = line.split('、');
      const refuse = (reason) => {
        throw new Error(`${place}: ${reason}`);
      };
      if (words.length < 2 || words.length > maxWords) refuse(`2 to ${maxWords} words wanted, found ${words.length}`);
      for (const word of words) {
        if (word === '' || word !== word.trim()) refuse('empty word or blank at its edge');
        if (/^[ -~]{1,2}$/.test(word)) refuse(`"${word}" is too short`);
        const key = word.toLowerCase();
        if (places.has(key)) refuse(`"${word}" stands in ${places.get(key)} too`);
        places.set(key, place);
      }
      groups.push(words);
    }
  }
  return groups;
}

/** The word list as the SQLite file that the application copies at its first start. */
export async function buildSynonyms() {
  const { default: initialise } = await import('@sqlite.org/sqlite-wasm');
  const sqlite = await initialise();
  const database = new sqlite.oo1.DB(':memory:');
  try {
    // Students type "dna" too.
    database.exec(`
      CREATE TABLE synonym_core (
        id INTEGER PRIMARY KEY, word TEXT NOT NULL UNIQUE COLLATE NOCASE, frequency INTEGER NOT NULL DEFAULT 0);
      CREATE TABLE synonym_mapping (
        word TEXT NOT NULL COLLATE NOCASE, core_id INTEGER NOT NULL, frequency INTEGER NOT NULL DEFAULT 0);
      BEGIN`);
    for (const [index, [core, ...words]] of readSynonyms().entries()) {
      database.exec('INSERT INTO synonym_core (id, word) VALUES (?, ?)', { bind: [index + 1, core] });
      for (const word of words) {
        database.exec('INSERT INTO synonym_mapping (word, core_id) VALUES (?, ?)', { bind: [word, index + 1] });
      }
    }
    database.exec(`
      COMMIT;
      CREATE INDEX mapping_word ON synonym_mapping (word);
      CREATE INDEX mapping_core ON synonym_mapping (core_id)`);
    return sqlite.capi.sqlite3_js_db_export(database);
  } finally {
    database.close();
  }
}

/** Puts the word list among the files of the built application and serves it during development. */
export function synonymDatabase() {
  return {
    name: 'synonym-database',
    configureServer(server) {
      server.middlewares.use(`/${served}`, (_request, response, next) => {
        buildSynonyms().then((bytes) => response.end(bytes), next);
      });
    },
    async generateBundle() {
      this.emitFile({ type: 'asset', fileName: served, source: await buildSynonyms() });
    },
  };
}
