import { createHash } from 'node:crypto';

const services = /^VITE_(API|STUDY|UPDATE|FILES|DOCUMENT)_/;

/** The scripts within the page itself are allowed one by one, each as the browser reads it. */
function inlineScriptsOf(html) {
  const scripts = [...html.matchAll(/<script>(.*?)<\/script>/gs)].map(([, text]) => text.replaceAll('\r\n', '\n'));
  return scripts.map((text) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`);
}

/** What the page may load, and whom it may talk to: besides its own address only the services of this deployment. */
function policyFor(env, html) {
  const hostsOf = (names) => {
    const addresses = Object.entries(env).filter(([name, value]) => names.test(name) && URL.canParse(value));
    return [...new Set(addresses.map(([, address]) => new URL(address).origin))];
  };
  // The study rooms' live connection is of a scheme of its own.
  const live = hostsOf(/^VITE_STUDY_/).map((host) => host.replace(/^http/, 'ws'));
  return {
    'default-src': ["'self'"],
    // SQLite is WebAssembly.
    'script-src': ["'self'", "'wasm-unsafe-eval'", ...inlineScriptsOf(html)],
    // MUI writes its styles while it runs, and KaTeX places each character by one.
    'style-src': ["'self'", "'unsafe-inline'"],
    'font-src': ["'self'", 'data:'],
    // Notes and avatars show pictures of any address.
    'img-src': ['*', 'data:', 'blob:'],
    'media-src': ["'self'", 'data:', 'blob:'],
    'connect-src': [
      "'self'",
      ...hostsOf(services),
      ...live,
      ...(env.VITE_VOICE_HOSTS ?? '').split(' ').filter(Boolean),
    ],
    // The voice service measures its own speed in one.
    'worker-src': ["'self'", 'blob:'],
    'frame-src': ["'self'", ...hostsOf(/^VITE_DOCUMENT_SITE$/)],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
    'form-action': ["'none'"],
  };
}

/**
 * Writes the page's Content-Security-Policy into the page itself, because no server sends headers with it on the phone.
 * The development server needs scripts that it would forbid.
 */
export function contentSecurityPolicy(env) {
  return {
    name: 'content-security-policy',
    apply: 'build',
    transformIndexHtml: (html) => {
      const directives = Object.entries(policyFor(env, html)).map(([name, sources]) => [name, ...sources].join(' '));
      const attrs = { 'http-equiv': 'Content-Security-Policy', content: directives.join('; ') };
      return [{ tag: 'meta', attrs, injectTo: 'head-prepend' }];
    },
  };
}
