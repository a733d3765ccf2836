/*
 * Measures how long the application in the built folder takes to open in a browser. Three rounds
 * each use a new context, which starts without stored data, so that the consent button appears
 * every time; the milliseconds of each step go to the console.
 */
import { chromium } from 'playwright-core';
import { chromiumArguments, findChromium } from '../scripts/chromium.mjs';
import { createBackend } from '../server/backend';
const b = await createBackend({ staticFolder: '/tmp/dist5' }); await b.listen();
const br = await chromium.launch({ executablePath: findChromium()!, args: chromiumArguments() });
for (let i=0;i<3;i++) {
// Each lap prints the time since the one before and starts the clock anew.
let t = performance.now(); const lap = (n: string) => { console.log(i, n, Math.round(performance.now()-t)); t = performance.now(); };
const c = await br.newContext({viewport:{width:390,height:844}}); const page = await c.newPage(); lap('context');
await page.goto(b.url); lap('goto');
await page.getByRole('button', { name: '打开菜单' }).waitFor(); lap('menu');
await page.getByRole('button', { name: '同意', exact: true }).waitFor(); lap('consent');
await page.getByRole('button', { name: '同意', exact: true }).click(); lap('click');
await c.close();}
await br.close(); await b.close();
