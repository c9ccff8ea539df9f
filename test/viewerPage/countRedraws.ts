interface Fiber {
  type: unknown;
  flags: number;
  stateNode: unknown;
  child: Fiber | null;
  sibling: Fiber | null;
  alternate: Fiber | null;
}

declare global {
  interface Window {
    /** How many components React has drawn in each part of the window. */
    redraws: Record<string, number>;
  }
}

/** Runs in the page before React, which tells the developer tools of each drawing. */
export function countRedraws() {
  const PARTS = ['viewer-frame', 'ribbon', 'title-bar', 'doc-tabs', 'side-rail', 'panel', 'status-bar'];
  const WAS_RENDERED = 1;
  const elementOf = (fiber: Fiber | null): Element | null =>
    fiber && (fiber.stateNode instanceof Element ? fiber.stateNode : elementOf(fiber.child));

  function visit(fiber: Fiber, around: Element | null) {
    if (typeof fiber.type === 'function' && fiber.flags & WAS_RENDERED) {
      const element = elementOf(fiber) ?? around;
      const part = PARTS.find(name => element?.closest(`.${name}`)) ?? 'elsewhere';
      window.redraws[part] = (window.redraws[part] ?? 0) + 1;
    }
    // What is taken over as it was still bears the marks of its last drawing.
    if (fiber.child === fiber.alternate?.child) return;
    for (let child = fiber.child; child; child = child.sibling)
      visit(child, fiber.stateNode instanceof Element ? fiber.stateNode : around);
  }

  window.redraws = {};
  Object.assign(window, {
    __REACT_DEVTOOLS_GLOBAL_HOOK__: {
      supportsFiber: true,
      inject: () => 1,
      onCommitFiberRoot: (_id: number, root: { current: Fiber }) => visit(root.current, null),
    },
  });
}
