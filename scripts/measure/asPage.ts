// What a page or a worker has and Node.js lacks: imported first.
Object.assign(globalThis, { location: new URL('http://localhost/') });
