// What a page or a worker has and Node.js lacks: imported first.
Object.assign(globalThis, { location: new URL('http://localhost/') });
// With one core, no workers are started. The engine puts its own in the place of one that tells no language.
Object.defineProperty(globalThis, 'navigator', {
  value: { hardwareConcurrency: 1 },
  configurable: true,
  writable: true,
});
