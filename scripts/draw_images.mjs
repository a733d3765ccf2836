/*
 * Turns SVG text into image files by showing it in a browser page and saving a screenshot. A table
 * gives each picture its file name, its size in pixels and a function that returns the drawing,
 * which is called only for the entries picked on the command line. One page serves them in table
 * order; the order matters, since the landscapes take their numbers from one shared sequence.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright-core';
import { chromiumArguments, findChromium } from './chromium.mjs';
import { disc, landscapes, line, many, shape, sky, sun } from './landscapes.mjs';

// Draws the pictures of the login check, the default portrait, the application's icons and the stand-ins for the maker's
// certificates. The results are committed; run it again after a change: node scripts/draw_images.mjs [part of a name]

const portrait = `${sky('#cfe6ff', '#8fbdf2').replace('width="300" height="150"', 'width="240" height="240"')}
  ${shape('M40 240Q44 178 120 178Q196 178 200 240Z', '#5b7fc7')}${shape('M92 180L120 212L148 180L120 190Z', '#fff')}
  ${shape('M62 96L58 34L106 62ZM178 96L182 34L134 62Z', '#f3a45f')}${shape('M68 78L67 48L92 62ZM172 78L173 48L148 62Z', '#ffd9bd')}
  <ellipse cx="120" cy="118" rx="68" ry="62" fill="#f7b26f"/><ellipse cx="120" cy="146" rx="38" ry="28" fill="#fff3e4"/>
  ${disc(94, 116, 20, '#fff', 0.75)}${disc(146, 116, 20, '#fff', 0.75)}${disc(95, 117, 8, '#34332f')}${disc(145, 117, 8, '#34332f')}${disc(98, 113, 2.6, '#fff')}${disc(148, 113, 2.6, '#fff')}
  <g fill="none" stroke="#42526b" stroke-width="5"><circle cx="94" cy="116" r="21"/><circle cx="146" cy="116" r="21"/><path d="M115 114h10"/></g>
  ${shape('M112 138h16l-8 9Z', '#d1695a')}${line('M120 147Q112 160 102 153M120 147Q128 160 138 153', '#7a4a3a', 3.5)}
  ${disc(70, 140, 9, '#f58f7c', 0.5)}${disc(170, 140, 9, '#f58f7c', 0.5)}`;

/** Says plainly that it is no certificate: the operator puts the real ones in its place. */
function certificate(title, width, height, color) {
  // Centred on half the width, so a title of any length needs no measuring; y is the baseline.
  const text = (y, size, content, more = '') =>
    `<text x="${width / 2}" y="${y}" font-size="${size}" text-anchor="middle" font-family="Noto Serif CJK SC, serif" ${more}>${content}</text>`;
  // The inset counts on both sides: 18 in a width of 800 leaves 764.
  const frame = (inset, stroke) =>
    `<rect x="${inset}" y="${inset}" width="${width - 2 * inset}" height="${height - 2 * inset}" rx="6" fill="none" stroke="${color}" stroke-width="${stroke}"/>`;
  // The list of bar lengths needs one entry for each row. At a height of 560 the rows run from
  // 257.6 to 414.4.
  const rows = many(5, (index) => {
    const y = height * (0.46 + index * 0.07);
    return `<rect x="${width * 0.16}" y="${y}" width="${width * 0.14}" height="10" rx="5" fill="${color}" opacity=".35"/><rect x="${width * 0.34}" y="${y}" width="${width * [0.46, 0.3, 0.4, 0.24, 0.36][index]}" height="10" rx="5" fill="#8b8678" opacity=".3"/>`;
  });
  return `<rect width="${width}" height="${height}" fill="#fffdf5"/>${frame(18, 6)}${frame(30, 1.5)}
    ${sun(width / 2, height * 0.15, 20, color)}${text(height * 0.33, 44, title, `fill="${color}" letter-spacing="8"`)}${rows}
    ${text(height * 0.9, 20, '示意图 · 正式证照以登记机关颁发的原件为准', 'fill="#77705f"')}`;
}

/** On the start screen each phone cuts it to a shape of its own, so the ground fills the picture. */
const icon = readFileSync(new URL('../assets/public/images/icon.svg', import.meta.url), 'utf8');
/**
 * Without the "s" flag the dot stops at a line break, so the sign must stand on one line up to the
 * closing tag; otherwise there is no match and this throws.
 */
const [, ground, sign] = icon.match(/(<rect[^>]*>)(.*)<\/svg>/);
/**
 * Eightfold, 64 units fill the 512 pixels.
 */
const iconOf = (content) => () => `<g transform="scale(8)">${content}</g>`;
const wholeGround = ground.replace(/ rx="14"/, '');

/**
 * Shrunk to 0.8 and moved by 6.4, the maskable sign keeps its centre: 6.4 + 0.8 × 32 = 32.
 */
const images = [
  ['icon-512.png', 512, 512, iconOf(ground + sign)],
  ['icon-maskable-512.png', 512, 512, iconOf(`${wholeGround}<g transform="translate(6.4 6.4) scale(0.8)">${sign}</g>`)],
  ...landscapes.map((draw, index) => [`puzzle/puzzle_${index + 1}.jpg`, 300, 150, draw]),
  ['userImage.png', 240, 240, () => portrait],
  ['certificates/business_license.jpg', 800, 560, () => certificate('营业执照', 800, 560, '#b8452f')],
  ['certificates/copyright_certificate-1.jpg', 640, 860, () => certificate('电子版权证书', 640, 860, '#2f6fb8')],
  ['certificates/copyright_certificate-2.jpg', 640, 860, () => certificate('软件著作权证书', 640, 860, '#3c7d4f')],
];

/**
 * Without the slash at its end, names would resolve beside "images" instead of in it.
 */
const folder = new URL('../assets/public/images/', import.meta.url);
for (const name of ['puzzle', 'certificates']) mkdirSync(new URL(name, folder), { recursive: true });
const browser = await chromium.launch({ executablePath: findChromium() ?? undefined, args: chromiumArguments() });
const page = await browser.newPage();
// With no argument the empty text is part of each name, so everything is drawn; "certificates"
// picks three.
for (const [name, width, height, draw] of images.filter(([name]) => name.includes(process.argv[2] ?? ''))) {
  await page.setViewportSize({ width, height });
  // The browser's own margin, or the gap below an inline element, would shift the drawing within
  // the screenshot.
  await page.setContent(
    `<body style="margin:0"><svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" style="display:block">${draw()}</svg>`,
  );
  // Playwright takes a quality for JPEG only. The transparent background likewise matters only for
  // PNG, where unpainted corners stay clear.
  const format = name.endsWith('.png') ? { type: 'png' } : { type: 'jpeg', quality: 82 };
  writeFileSync(new URL(name, folder), await page.screenshot({ ...format, omitBackground: true }));
}
await browser.close();
