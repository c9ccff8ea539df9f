/** Of several requests before the next frame, the last is carried out. */
export function oncePerFrame<Values extends unknown[]>(act: (...values: Values) => void) {
  let frame = 0;
  const cancel = () => cancelAnimationFrame(frame);
  function request(...values: Values) {
    cancel();
    frame = requestAnimationFrame(() => act(...values));
  }
  return Object.assign(request, { cancel });
}
