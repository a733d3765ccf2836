// The pictures of the login check: small landscapes of 300 by 150, each an SVG text.

let seed = 1;
/** The same numbers at every run, so that pictures change only when this file does. */
function random(from, to) {
  // The product stays below 2^53, so it is exact. From 1 the seed goes to 48271, then to
  // 182605794, and it never becomes 0, where it would stay. One sequence serves all callers: a
  // call added, dropped or moved changes what every later one gets.
  seed = (seed * 48271) % 2147483647;
  // Both ends are excluded, so a rounded-down random(0, 3) is 0, 1 or 2 and fits as an index. With
  // the seed at 182605794, random(0, 300) gives about 25.5.
  return from + ((to - from) * seed) / 2147483647;
}
/**
 * Calls go from index 0 upwards, which fixes the order in which a drawing takes its random
 * numbers. A count of 0 gives an empty text.
 */
export const many = (count, draw) => Array.from({ length: count }, (_, index) => draw(index)).join('');

// Parts of landscapes, in a picture of 300 by 150.
let gradients = 0;
/**
 * Takes two colours or more, from top to bottom; a single one would divide 0 by 0. Three stand at
 * 0, 0.5 and 1.
 */
export function sky(...colors) {
  // An id of its own for each gradient, so that two skies in one document don't both use the
  // first.
  const id = `g${++gradients}`;
  const stops = colors.map((color, index) => `<stop offset="${index / (colors.length - 1)}" stop-color="${color}"/>`);
  // The portrait in draw_images.mjs replaces the text of this width and height to get a square, so
  // their order and spacing must stay as they are.
  return `<linearGradient id="${id}" x2="0" y2="1">${stops.join('')}</linearGradient><rect width="300" height="150" fill="url(#${id})"/>`;
}
export const disc = (x, y, r, fill, opacity = 1) =>
  `<circle cx="${x}" cy="${y}" r="${r}" fill="${fill}" opacity="${opacity}"/>`;
/**
 * The widest halo comes first, because later parts paint over earlier ones. A radius of 20 has
 * halos of 44 and 30.
 */
export const sun = (x, y, r, fill) =>
  disc(x, y, r * 2.2, fill, 0.15) + disc(x, y, r * 1.5, fill, 0.25) + disc(x, y, r, fill);
export const shape = (path, fill, more = '') => `<path d="${path}" fill="${fill}" ${more}/>`;
/**
 * Without "none" the browser would fill the area that a bent line encloses with black.
 */
export const line = (path, color, width = 2) =>
  `<path d="${path}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round"/>`;
/**
 * The content is scaled about its own origin and then moved, so x and y stay in units of the
 * picture. Line widths grow along with the rest.
 */
const at = (x, y, scale, content) => `<g transform="translate(${x} ${y}) scale(${scale})">${content}</g>`;
/**
 * The opacity belongs to the group: on the single discs, their overlaps would show as denser
 * patches.
 */
const cloud = (x, y, scale, fill = '#fff') =>
  at(
    x,
    y,
    scale,
    `<g opacity=".85">${disc(0, 0, 10, fill)}${disc(13, -5, 13, fill)}${disc(28, 0, 10, fill)}<rect y="-2" width="28" height="12" fill="${fill}"/></g>`,
  );
const stars = (count) =>
  many(count, () => disc(random(0, 300), random(0, 90), random(0.5, 1.6), '#fff', random(0.5, 1)));

/**
 * Layers reach down to the lower edge and hide what was drawn before, so the farthest hills must
 * be called first.
 */
function hills(top, height, fill) {
  // The first number sets the wave's length, about 180 to 314 units; the others shift the two
  // waves sideways.
  const [a, b, c] = [random(0.02, 0.035), random(0, 6), random(0, 6)];
  // 61 points, 5 apart, reach from 0 to exactly 300.
  const points = many(61, (index) => {
    const x = index * 5;
    // The weights 0.6 and 0.4 add up to 1, so the ridge stays within the height above and below
    // its top: hills(92, 20) lies between 72 and 112.
    return `L${x} ${(top - height * (0.6 * Math.sin(a * x + b) + 0.4 * Math.sin(2.3 * a * x + c))).toFixed(1)}`;
  });
  return shape(`M0 150${points}L300 150Z`, fill);
}
/**
 * The width is half the base. The snow follows both slopes for 0.24 of their length: with x 90, y
 * 36 and width 90 it goes 21.6 across and 27.36 down, and its jagged edge leads back 43.2 to the
 * same level on the left.
 */
const peak = (x, y, width, fill, snow) =>
  shape(`M${x - width} 150L${x} ${y}L${x + width} 150Z`, fill) +
  shape(
    `M${x} ${y}l${width * 0.24} ${(150 - y) * 0.24}l${-width * 0.12} -5l${-width * 0.12} 9l${-width * 0.12} -9l${-width * 0.12} 5Z`,
    snow,
  );
/**
 * Drawn 40 units high with its foot at the origin, so y is the ground it stands on. A height of 30
 * gives a scale of 0.75.
 */
const pine = (x, y, height, fill) =>
  at(
    x,
    y,
    height / 40,
    `<rect x="-2" y="-6" width="4" height="6" fill="#6b4a35"/>${shape('M-13 -5L0 -24L13 -5ZM-10 -15L0 -32L10 -15ZM-7 -25L0 -40L7 -25Z', fill)}`,
  );
/**
 * Here the size is a factor, not a height: the crown ends 35 units above the foot, so 0.7 makes a
 * tree of 24.5.
 */
const tree = (x, y, size, fill) =>
  at(
    x,
    y,
    size,
    `<rect x="-2" y="-14" width="4" height="14" fill="#7a5236"/>${disc(0, -23, 12, fill)}${disc(-8, -17, 8, fill)}${disc(8, -17, 8, fill)}`,
  );
/**
 * The origin is the middle of the blossom, and the stem hangs 14 units below it. The yellow disc
 * comes last to cover where the petals meet.
 */
const flower = (x, y, size, fill) =>
  at(
    x,
    y,
    size,
    `${line('M0 0V14', '#3f8f5b')}${many(5, (index) => `<ellipse cy="-5" rx="3.4" ry="5" fill="${fill}" transform="rotate(${index * 72})"/>`)}${disc(0, 0, 2.6, '#ffd54f')}`,
  );
const bird = (x, y, size, color = '#42526b') => at(x, y, size, line('M-8 -3Q-4 -7 0 0Q4 -7 8 -3', color, 1.8));
/**
 * A line may begin at 280 and be up to 28 long; what passes 300 is cut off by the picture's edge.
 */
const waves = (top, color) =>
  many(16, () => line(`M${random(0, 280)} ${random(top, 148)}h${random(8, 28)}`, color, 1.4));
const boat = (x, y, size, sail) =>
  at(
    x,
    y,
    size,
    `${shape('M-18 0H18L11 9H-11Z', '#8d5a3b')}${shape('M1 -2V-32L18 -2Z', sail)}${shape('M-1 -2V-26L-13 -2Z', '#fff')}`,
  );
const balloon = (x, y, size, one, other) =>
  at(
    x,
    y,
    size,
    `${line('M-7 17L-4 27M7 17L4 27', '#7a5236', 1)}${shape('M0 -20C-24 -20 -22 6 -7 18H7C22 6 24 -20 0 -20Z', one)}${shape('M0 -20C-11 -14 -9 10 -3 18H3C9 10 11 -14 0 -20Z', other)}<rect x="-5" y="26" width="10" height="7" rx="2" fill="#9a6a44"/>`,
  );
/**
 * It looks to the right. The tail is drawn first, so that the body covers its tip.
 */
const fish = (x, y, size, fill) =>
  at(
    x,
    y,
    size,
    `${shape('M-16 0L-27 -9V9Z', fill)}<ellipse rx="18" ry="10" fill="${fill}"/>${line('M2 -8Q-3 0 2 8', '#fff', 2)}${disc(10, -2, 2.4, '#fff')}${disc(10.6, -2, 1.2, '#222')}`,
  );
const lantern = (x, y, size) =>
  at(
    x,
    y,
    size,
    `${disc(0, 0, 24, '#ffb74d', 0.2)}${line('M0 -40V-12M0 12V22', '#ffcc80', 1.4)}<ellipse rx="15" ry="12" fill="#ef5350"/><ellipse rx="7" ry="12" fill="#ff8a65"/><rect x="-7" y="-14" width="14" height="4" fill="#ffcc80"/><rect x="-7" y="10" width="14" height="4" fill="#ffcc80"/>`,
  );
/**
 * Pieces of 25 repeat every 27, and the gaps of 2 look like the joints. The first begins at -8 and
 * the last ends at 152, so the cane passes both edges.
 */
const bamboo = (x, width, fill) =>
  many(6, (index) => `<rect x="${x}" y="${index * 27 - 8}" width="${width}" height="25" rx="2.5" fill="${fill}"/>`) +
  many(5, (index) => shape(`M${x + width} ${index * 27 + 12}q14 -12 30 -4q-14 8 -30 4Z`, '#66a95b'));
function house(x, width, height, fill) {
  // Three windows for each full 11 units of height: 50 gives 4 rows, thus 12 windows. The last row
  // ends at least one unit above the ground. Each window takes a random number, so a changed
  // height also shifts what is drawn afterwards.
  const windows = many(Math.floor(height / 11) * 3, (index) => {
    const [column, row] = [index % 3, Math.floor(index / 3)];
    const color = random(0, 1) > 0.4 ? '#ffe082' : '#4a5680';
    // The columns begin at 0.16, 0.42 and 0.68 of the width, and the last ends at 0.84, which
    // leaves equal walls on both sides.
    return `<rect x="${x + width * (0.16 + column * 0.26)}" y="${154 - height + row * 11}" width="${width * 0.16}" height="6" fill="${color}"/>`;
  });
  return `<rect x="${x}" y="${150 - height}" width="${width}" height="${height}" fill="${fill}"/>${windows}`;
}
function books(bottom, colors) {
  let shelf = '';
  // The width of each book moves x on, so the number of books varies. The last one begins before
  // 286 and may be cut off at 300.
  for (let x = 4; x < 286; ) {
    const [width, height] = [random(10, 19), random(42, 58)];
    const color = colors[Math.floor(random(0, colors.length))];
    // One unit stays free between neighbours, and the pale strip keeps 2 units from either side of
    // the book.
    shelf += `<rect x="${x}" y="${bottom - height}" width="${width - 1}" height="${height}" rx="1.5" fill="${color}"/><rect x="${x + 2}" y="${bottom - height + 8}" width="${width - 5}" height="4" fill="#fff" opacity=".6"/>`;
    x += width;
  }
  // The board is 8 high, so a bottom of 142 ends exactly at the picture's edge.
  return `${shelf}<rect y="${bottom}" width="300" height="8" fill="#a9744f"/>`;
}

const petals = ['#f06292', '#ba68c8', '#ff8a65', '#ffffff', '#fdd835'];
/**
 * Colours go round in turn instead of by chance, so five flowers in a row show all five.
 */
const meadow = (top, count) =>
  many(count, (index) => flower(random(5, 295), random(top, 138), random(0.6, 1), petals[index % petals.length]));

/**
 * The position gives the file its number, so a new entry in the middle renames those after it and
 * changes their random numbers. Each function paints from back to front and begins with a ground
 * that fills the picture. Some places follow the index for a reason: the autumn trees step down
 * from 96 to 145.5, so nearer ones cover farther ones; the fish are spread by a remainder, at 40,
 * 137, 234, 91; the rainbow's radii shrink by 6, the width of its bands, so these touch without a
 * gap.
 */
export const landscapes = [
  () =>
    sky('#7ec8f2', '#fde8c8') +
    sun(215, 48, 17, '#ffd166') +
    cloud(60, 34, 1) +
    hills(92, 20, '#8fb8d8') +
    hills(112, 14, '#5f9a8b') +
    hills(134, 10, '#3d7a5f') +
    bird(130, 38, 1) +
    bird(152, 28, 0.8) +
    many(9, () => tree(random(10, 290), random(128, 142), 0.7, '#2f6b4f')),
  () =>
    sky('#9ad9f5', '#e4f6fd') +
    sun(70, 34, 14, '#fff3b0') +
    cloud(180, 30, 1.1) +
    cloud(110, 48, 0.7) +
    '<rect y="78" width="300" height="72" fill="#3aa6c9"/>' +
    waves(86, '#a8e3f0') +
    boat(130, 92, 0.8, '#ef6f6c') +
    boat(222, 108, 1.3, '#f7b538') +
    bird(250, 34, 1),
  () =>
    sky('#16213e', '#415a8f', '#8a7fb5') +
    stars(70) +
    sun(228, 36, 14, '#fff4cf') +
    hills(100, 18, '#2c3e66') +
    '<rect y="118" width="300" height="32" fill="#3b5585"/>' +
    waves(122, '#aebfe6') +
    many(15, () => pine(random(5, 295), random(114, 124), random(28, 50), '#14284a')),
  () =>
    sky('#8ed1fc', '#fff1d6') +
    balloon(120, 50, 1, '#ef5350', '#ffca28') +
    balloon(190, 36, 0.8, '#5c6bc0', '#f48fb1') +
    balloon(248, 72, 1.1, '#26a69a', '#fff59d') +
    cloud(40, 40, 0.9) +
    hills(120, 12, '#9ccc65') +
    hills(136, 8, '#689f38') +
    meadow(130, 12),
  () =>
    sky('#ffb88c', '#ffe3b3') +
    sun(150, 52, 20, '#fff0a5') +
    hills(98, 18, '#e9a768') +
    hills(118, 16, '#d88c4a') +
    hills(138, 10, '#bd7033') +
    many(6, (index) =>
      at(
        random(index * 50, index * 50 + 40),
        random(112, 136),
        random(0.7, 1.1),
        line('M0 0V-34M0 -12H-10V-22M0 -16H10V-28', '#4f8a5b', 7),
      ),
    ),
  () =>
    sky('#bfe3ef', '#fff3dc') +
    hills(88, 16, '#d99a5b') +
    many(34, (index) =>
      tree(random(0, 300), 96 + index * 1.5, random(0.8, 1.3), ['#e4572e', '#f3a712', '#c8553d', '#e9c46a'][index % 4]),
    ),
  () =>
    sky('#a9cdec', '#eef6fc') +
    peak(90, 36, 90, '#7f9dc0', '#fff') +
    peak(210, 22, 110, '#6a8ab0', '#fff') +
    hills(122, 8, '#eef5fb') +
    many(14, () => pine(random(5, 295), random(122, 146), random(24, 46), '#3c6e71')) +
    many(60, () => disc(random(0, 300), random(0, 150), random(0.7, 2), '#fff', 0.9)),
  () =>
    sky('#3fc1d6', '#136a8a', '#0b3c5d') +
    many(5, (index) => shape(`M${index * 62 + 10} 0h24l-34 150h-30Z`, '#fff', 'opacity=".08"')) +
    many(9, (index) =>
      fish(
        40 + ((index * 97) % 240),
        16 + index * 12,
        random(0.6, 1.1),
        ['#ff8a65', '#ffd54f', '#f06292', '#aed581'][index % 4],
      ),
    ) +
    many(14, () => line(`M${random(0, 300)} 150q${random(-12, 12)} -16 0 -30`, '#2a9d8f', 5)) +
    many(20, () => disc(random(0, 300), random(10, 130), random(1, 3), '#fff', 0.4)),
  () =>
    sky('#34386e', '#b5648f', '#ffb199') +
    stars(20) +
    sun(205, 60, 16, '#ffe0b2') +
    many(16, (index) =>
      house(index * 20 - 6, random(18, 24), random(36, 104), ['#2b2f5a', '#3a3f73', '#242848'][index % 3]),
    ),
  () =>
    sky('#cfe9f7', '#fdeef4') +
    peak(170, 52, 130, '#8fa9c9', '#fff') +
    hills(132, 8, '#a5c88f') +
    line('M300 12Q220 20 150 50M235 20Q220 48 190 62M270 16Q262 60 246 84', '#6d4c41', 4) +
    many(70, () =>
      disc(
        random(135, 300),
        random(4, 90),
        random(2.5, 6),
        ['#f8bbd0', '#f48fb1', '#fce4ec'][Math.floor(random(0, 3))],
        0.95,
      ),
    ) +
    many(16, () => disc(random(0, 300), random(60, 145), 2, '#f48fb1', 0.8)),
  () =>
    sky('#b8e0d2', '#5fa8a0', '#2d7d7a') +
    waves(20, '#cdeee6') +
    many(13, () =>
      at(
        random(10, 290),
        random(24, 140),
        random(0.7, 1.3),
        `<ellipse rx="24" ry="10" fill="#3f9b62"/>${line('M0 0L22 -3M0 0L-20 -5M0 0L4 9', '#8fd19e', 1)}`,
      ),
    ) +
    many(7, () =>
      at(
        random(40, 285),
        random(30, 130),
        random(0.8, 1.2),
        many(
          7,
          (index) =>
            `<ellipse cy="-9" rx="5" ry="11" fill="${index % 2 ? '#f8a5c2' : '#fbd3e0'}" transform="rotate(${index * 25 - 75})"/>`,
        ) + disc(0, -3, 4, '#ffe082'),
      ),
    ),
  () =>
    sky('#8fd3f4', '#eafaf1') +
    many(
      6,
      (index) =>
        `<circle cx="170" cy="130" r="${106 - index * 6}" fill="none" stroke="${['#ef5350', '#ffa726', '#ffee58', '#66bb6a', '#42a5f5', '#ab47bc'][index]}" stroke-width="6" opacity=".75"/>`,
    ) +
    cloud(40, 60, 1.2) +
    cloud(236, 70, 1.1) +
    hills(112, 10, '#7cc576') +
    hills(130, 8, '#57a85a') +
    meadow(112, 26),
  () =>
    '<rect width="300" height="150" fill="#f6e7d2"/>' +
    books(66, ['#e57373', '#64b5f6', '#81c784', '#ffb74d', '#9575cd', '#4db6ac']) +
    books(142, ['#4db6ac', '#f06292', '#7986cb', '#ffd54f', '#a1887f', '#81c784']),
  () =>
    sky('#141432', '#38246b', '#6a3d9a') +
    stars(110) +
    many(30, () => disc(random(0, 300), random(70, 150), random(0.5, 1.4), '#fff')) +
    disc(230, 48, 24, '#ffb74d') +
    line('M192 58Q230 74 270 36', '#ffe0b2', 5) +
    disc(110, 112, 15, '#4fc3f7') +
    disc(104, 107, 4, '#b3e5fc') +
    disc(62, 36, 9, '#f48fb1') +
    at(
      166,
      88,
      1.3,
      `<g transform="rotate(35)">${shape('M-5 16L0 32L5 16Z', '#ffca28')}${shape('M-8 16L-15 22V8L-8 0ZM8 16L15 22V8L8 0Z', '#ef5350')}${shape('M-8 16V-6Q-6 -20 0 -26Q6 -20 8 -6V16Z', '#eceff1')}${disc(0, -5, 4, '#42a5f5')}</g>`,
    ),
  () =>
    sky('#e3f4d7', '#bfe3b4') +
    sun(205, 46, 20, '#fff6c2') +
    many(11, (index) => bamboo(index * 28 + random(0, 9), random(7, 12), ['#7cb86b', '#5d9e52', '#98cc84'][index % 3])),
  () =>
    sky('#a6dcef', '#f5fbe8') +
    sun(240, 30, 13, '#ffe58a') +
    hills(66, 12, '#a8cfa0') +
    many(8, (index) => hills(80 + index * 10, 7, index % 2 ? '#5fae57' : '#8ccf6f')) +
    many(9, () => tree(random(10, 290), random(84, 140), 0.6, '#2e7d46')),
  () =>
    sky('#7fc4e8', '#ffe9cf') +
    cloud(60, 36, 1) +
    cloud(230, 30, 0.8) +
    '<rect y="96" width="300" height="54" fill="#2f8fb3"/>' +
    waves(102, '#b7e6f2') +
    shape('M130 150Q150 104 200 108Q262 100 300 120V150Z', '#7a8f5a') +
    at(
      196,
      110,
      1,
      `${shape('M-12 0L-8 -62H8L12 0Z', '#fff')}${shape('M-11 -14L-10 -30H10L11 -14ZM-9 -44L-8 -58H8L9 -44Z', '#e53935')}<rect x="-8" y="-74" width="16" height="12" fill="#fff59d"/>${shape('M-11 -74L0 -84L11 -74Z', '#b71c1c')}`,
    ) +
    boat(76, 112, 0.9, '#fff') +
    bird(120, 44, 1) +
    bird(250, 62, 0.9) +
    tree(250, 114, 0.9, '#4c7a3d'),
  () =>
    sky('#1b1b3a', '#4a2c5e', '#8e4162') +
    stars(40) +
    hills(132, 8, '#2a1a3a') +
    many(10, (index) => lantern(18 + index * 30, [40, 84, 58, 104, 48, 92, 62, 108, 44, 86][index], random(0.7, 1.05))),
];
