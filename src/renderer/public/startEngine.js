// Of all that a document needs, the engine's worker takes longest to start: it begins before the page's own scripts are there.
window.engineWorker = new Worker(document.querySelector('link[rel=engine]').href, { type: 'module' });
