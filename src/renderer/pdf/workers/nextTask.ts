/** Lets the page draw and answer. Not by a timer: those of a hidden tab wait up to a minute. */
export const nextTask = () =>
  new Promise(resolve => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => resolve(port1.close());
    port2.postMessage(null);
  });
