/** In pixels, beside the pointer and below it. */
const AWAY = 16;

/** What is dragged shows as a short text: its picture would cover the line where it will land. */
export function hangOnPointer(dataTransfer: DataTransfer, label: string) {
  const sign = document.createElement('div');
  sign.className = 'thumb-drag';
  sign.textContent = label;
  document.body.append(sign);
  dataTransfer.setDragImage(sign, -AWAY, -AWAY);
  // The browser takes its picture once the event has passed.
  setTimeout(() => sign.remove());
}
