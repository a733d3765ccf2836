// Each command of package.json begins here: "node scripts/run.cjs start" runs start.mjs. Old versions of Node.js could not
// even read that, so this file keeps to what they understand.
const { engines } = require('../package.json');
const { version } = process;

const [major, minor] = version.slice(1).split('.').map(Number);
/** Ranges such as "^20.19.0" and ">=22.12.0". */
const isFit = engines.node.split(' || ').some((range) => {
  const [wantedMajor, wantedMinor] = range.match(/\d+/g).map(Number);
  return major === wantedMajor ? minor >= wantedMinor : major > wantedMajor && range.startsWith('>=');
});

if (isFit) {
  const [name] = process.argv.splice(2, 1);
  import(`./${name}.mjs`).catch((error) => {
    // What the system refuses, such as writing to a full disk, it says in words.
    if (!error.syscall) throw error;
    console.error(`\n${error.message}\n`);
    process.exit(1);
  });
} else {
  console.error(
    `\nThis is Node.js ${version.slice(1)}, on which the tools here don't run (wanted: ${engines.node}).\n` +
      'Install the version marked "LTS" from https://nodejs.org, then go on in a new terminal.\n',
  );
  process.exitCode = 1;
}
