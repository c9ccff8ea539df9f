import type { Annotation } from '../../src/core/comments/annotation';
import type { openViewer } from './driveViewer';

export type Point = readonly [x: number, y: number];

type Viewer = Awaited<ReturnType<typeof openViewer>>;

/** What is done with a pointer on the first page, at its top. Points are in its pixels. */
export async function onFirstPage(viewer: Viewer, scale = 1) {
  const { page, inPage, settled } = viewer;
  await viewer.zoomTo(scale);
  await viewer.scrollTo(0);
  const { x, y } = await viewer.box(1);
  const at = ([left, top]: Point) => [x + left, y + top] as const;
  return {
    ...viewer,
    at,
    undo: () => inPage(() => window.probe.app.doc.undo()),
    choose: (tool: Parameters<typeof window.probe.chooseTool>[0]) =>
      page.evaluate(tool => window.probe.chooseTool(tool), tool).then(settled),
    async click(...points: Point[]) {
      for (const point of points) await page.mouse.click(...at(point));
      await settled();
    },
    async draw(from: Point, ...to: Point[]) {
      await page.mouse.move(...at(from));
      await page.mouse.down();
      for (const point of to) await page.mouse.move(...at(point), { steps: 4 });
      await page.mouse.up();
      await settled();
    },
    comments: () =>
      page.evaluate(
        () => window.probe.app.get(window.probe.slices.documentState).pages[0]?.annotations as Annotation[],
      ),
  };
}
