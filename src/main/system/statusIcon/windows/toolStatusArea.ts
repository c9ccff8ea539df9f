import { setTimeout as pause } from 'node:timers/promises';
import { startTool } from '../../../tools/startTool';
import { hasHelper, toolPath } from '../../../tools/toolPath';
import type { ToolProcess } from '../../../tools/toolProcess';
import { createIconMenu, type IconMenu } from '../iconMenu';
import type { IconLook, Notice, StatusArea } from '../statusIcon';

/** In ms. A program that ends sooner would end again. */
const SOUND_RUN = 60_000;
const PAUSE = 600_000;
/** In ms. What it has to take its icons away. */
const LAST_MOMENT = 1000;

interface Shown {
  look: IconLook;
  menu: IconMenu;
}

/** Icons and notifications of Windows, shown by the helper program. `images` is the folder of the program's icons. */
export function createToolStatusArea(images: string, exe = toolPath()): StatusArea {
  const icons = new Map<number, Shown>();
  const notices = new Map<number, Notice>();
  let count = 0;
  let tool: ToolProcess | undefined;
  let resting: NodeJS.Timeout | undefined;

  function start() {
    if (tool || resting) return;
    const started = performance.now();
    try {
      tool = startTool('icones', ['--images', images], { exe });
    } catch {
      // The journal tells why.
      return rest(PAUSE);
    }
    let text = '';
    tool.stdout.on('data', (piece: string) => {
      const lines = (text + piece).split('\n');
      text = lines.pop() ?? '';
      for (const line of lines) take(line.trim().split(' '));
    });
    const lose = () => {
      tool = undefined;
      notices.clear();
      rest(performance.now() - started < SOUND_RUN ? PAUSE : 0);
    };
    tool.once('error', lose);
    tool.once('exit', lose);
    for (const id of icons.keys()) show(id);
  }

  function rest(length: number) {
    resting = setTimeout(() => {
      resting = undefined;
      if (icons.size) start();
    }, length).unref();
  }

  const ask = (request: object) => void tool?.stdin.write(`${JSON.stringify(request)}\n`);
  function show(id: number) {
    const icon = icons.get(id);
    if (icon) ask({ icon: id, tooltip: icon.look.tooltip, menu: icon.menu.entries() });
  }

  function take([what, id, entry]: string[]) {
    const icon = icons.get(Number(id));
    if (what === 'icon') icon?.look.onClick();
    if (what === 'entry') icon?.menu.run(Number(entry));
    if (what !== 'notice') return;
    const notice = notices.get(Number(id));
    notices.delete(Number(id));
    notice?.onClick?.();
  }

  return {
    hasIcons: hasHelper,
    addIcon(look) {
      const id = ++count;
      const icon = { look, menu: createIconMenu() };
      icon.menu.change(look.menu);
      icons.set(id, icon);
      if (tool) show(id);
      else start();
      return {
        change(next) {
          icon.look = next;
          icon.menu.change(next.menu);
          show(id);
        },
        remove() {
          if (icons.delete(id)) ask({ icon: id });
        },
      };
    },
    notify(notice) {
      start();
      if (!tool) return;
      const id = ++count;
      if (notice.onClick) notices.set(id, notice);
      ask({ notice: id, title: notice.title, text: notice.text });
    },
    async stop() {
      icons.clear();
      const ending = tool;
      if (!ending) return;
      // Icons of a program that was killed stay until the pointer passes over them.
      const ended = new Promise<void>(resolve => ending.once('exit', () => resolve()));
      ending.stdin.end();
      await Promise.race([ended, pause(LAST_MOMENT)]);
    },
  };
}
