// Writes the Android project around the built application: npm run android. With "-- local" the package shows what
// `npm start` serves. The project is not committed, since most of it is Capacitor's; `shell/` holds what is ours.
import { cpSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { deploymentValues, startSettings } from './env_files.mjs';
import { buildApplication, installPackages, runToolOnNode24 } from './setup.mjs';

process.chdir(fileURLToPath(new URL('..', import.meta.url)));
const main = 'android/app/src/main';
const port = startSettings().PORT || 4173;

/** Fails where a newer template has no such place: the package would be built with its value instead of ours. */
function replace(path, places) {
  let text = readFileSync(path, 'utf8');
  for (const [place, replacement] of places) {
    if (!place.test(text)) throw new Error(`${path}: ${place} was not found`);
    text = text.replace(place, replacement);
  }
  writeFileSync(path, text);
}

/** Capacitor's own icons, first pictures and activity would only lie beside ours. */
function dropTemplateParts() {
  const pictures = readdirSync(`${main}/res`).filter((name) => /^(drawable|mipmap)/.test(name));
  for (const name of ['java', ...pictures.map((name) => `res/${name}`)]) rmSync(`${main}/${name}`, { recursive: true });
}

/** The phone finds the computer's server at its own address: `adb reverse` leads there. */
function showLocalServer() {
  const path = `${main}/assets/capacitor.config.json`;
  const config = JSON.parse(readFileSync(path, 'utf8'));
  writeFileSync(path, JSON.stringify({ ...config, server: { url: `http://localhost:${port}` } }));
  const allowed = '<domain-config cleartextTrafficPermitted="true"><domain>localhost</domain></domain-config>';
  writeFileSync(`${main}/res/xml/local_server.xml`, `<network-security-config>${allowed}</network-security-config>`);
  const application = '<application android:networkSecurityConfig="@xml/local_server"';
  replace(`${main}/AndroidManifest.xml`, [[/<application/, application]]);
}

await installPackages();
// Capacitor's tool would report each run to its makers.
process.env.CAP_TELEMETRY_DISABLED = 'true';
await buildApplication();
if (!existsSync('android')) {
  runToolOnNode24('cap', ['add', 'android']);
  dropTemplateParts();
}
cpSync('shell', main, { recursive: true });
cpSync('assets/public/sounds', `${main}/res/raw`, { recursive: true });

const { VITE_BUILD_NUMBER = '1' } = deploymentValues();
const { version } = JSON.parse(readFileSync('package.json', 'utf8'));
const { appId } = JSON.parse(readFileSync('capacitor.config.json', 'utf8'));
replace('android/app/build.gradle', [
  [/applicationId .*/, `applicationId "${appId}"`],
  [/versionCode .*/, `versionCode ${VITE_BUILD_NUMBER}`],
  [/versionName .*/, `versionName "${version}"`],
]);
// Older versions would ask for a permission before a picture is saved.
replace('android/variables.gradle', [[/minSdkVersion = .*/, 'minSdkVersion = 29']]);

runToolOnNode24('cap', ['sync', 'android']);
// The system's bars stand beside the page. Below them, one that is always dark would hide the clock of a light phone.
replace(`${main}/assets/public/index.html`, [[/, viewport-fit=cover/, '']]);
const isLocal = process.argv.includes('local');
if (isLocal) showLocalServer();
console.log('\nAndroid Studio builds and installs the package: open the folder "android" in it.');
if (isLocal) console.log(`It needs "npm start", and on the cable: adb reverse tcp:${port} tcp:${port}`);
