import type { PageFrame } from '../../kit/pageFrame';

/** What is selected, dragged and typed of the added boxes of a page. Its still layers draw them. */
export function BoxLayer({ frame }: { frame: PageFrame }) {
  return <div className="advanced-boxes" data-page={frame.page.id} />;
}
