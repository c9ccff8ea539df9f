/** What the arranger uses of the X11 client; the package brings no types. */
declare module 'x11' {
  export type Reply<Value> = (error: Error | null, value: Value) => void;
  export interface WindowEvent {
    name: string;
    wid: number;
    /** The window that was watched when the event came. */
    event?: number;
    parent?: number;
    width?: number;
    atom?: number;
    overrideRedirect?: boolean | number;
    /** Of the pointer: the button, the buttons held, its place in the window and on the screen. */
    keycode?: number;
    buttons?: number;
    x?: number;
    y?: number;
    rootx?: number;
    rooty?: number;
    /** In ms. */
    time?: number;
  }
  export interface WindowValues {
    eventMask?: number;
    backgroundPixmap?: number;
    backgroundPixel?: number;
    winGravity?: number;
  }
  export interface ResourceExtension {
    QueryClientIds(ask: { client: number; mask: 2 }[], reply: Reply<{ value: number[] }[]>): void;
  }
  export interface ShapeExtension {
    /** Leaves only these parts of a window. */
    Rectangles(
      operation: 0,
      kind: 0,
      window: number,
      x: number,
      y: number,
      parts: (readonly [x: number, y: number, width: number, height: number])[],
    ): void;
    /** Without a bitmap, the whole window is there again. */
    Mask(operation: 0, kind: 0, window: number, x: number, y: number, bitmap: 0): void;
  }
  export interface Client {
    AllocID(): number;
    CreateWindow(
      window: number,
      parent: number,
      x: number,
      y: number,
      width: number,
      height: number,
      border?: number,
      depth?: number,
      kind?: number,
      visual?: number,
      values?: WindowValues,
    ): void;
    MoveResizeWindow(window: number, x: number, y: number, width: number, height: number): void;
    /** With a size of 0, all of it. */
    ClearArea(window: number, x: number, y: number, width: number, height: number, exposures: 0): void;
    GrabButton(
      window: number,
      ownerEvents: 0,
      eventMask: number,
      pointerMode: number,
      keyboardMode: number,
      confineTo: 0,
      cursor: 0,
      button: number,
      modifiers: number,
    ): void;
    UngrabPointer(time: 0): void;
    /** From now on they come here, and not to the window. */
    GrabKey(
      window: number,
      ownerEvents: 0,
      modifiers: number,
      key: number,
      pointerMode: number,
      keyboardMode: number,
    ): void;
    UngrabKey(window: number, key: number, modifiers: number): void;
    ReparentWindow(window: number, parent: number, x: number, y: number): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    ChangeWindowAttributes(window: number, values: WindowValues): void;
    InternAtom(onlyExisting: boolean, name: string, reply: Reply<number>): void;
    QueryTree(window: number, reply: Reply<{ children: number[] } | undefined>): void;
    GetGeometry(window: number, reply: Reply<{ width: number } | undefined>): void;
    TranslateCoordinates(
      from: number,
      to: number,
      x: number,
      y: number,
      reply: Reply<{ destX: number; destY: number }>,
    ): void;
    GetProperty(
      remove: 0,
      window: number,
      name: number,
      type: 0,
      from: 0,
      words: number,
      reply: Reply<{ data: Buffer }>,
    ): void;
    ChangeProperty(mode: 0, window: number, name: number, type: number, bits: 8 | 32, data: Buffer | number[]): void;
    DeleteProperty(window: number, name: number): void;
    SendEvent(window: number, propagate: 0, eventMask: number, event: object): void;
    SendClientMessage(window: number, about: number, type: number, bits: 32, data: number[]): void;
    /** In the format 2, four bytes for each pixel: blue, green, red and none. */
    GetImage(
      format: 2,
      drawable: number,
      x: number,
      y: number,
      width: number,
      height: number,
      planes: number,
      reply: Reply<{ data: Buffer }>,
    ): void;
    QueryPointer(window: number, reply: Reply<{ rootX: number; rootY: number }>): void;
    require(extension: 'res', reply: Reply<ResourceExtension>): void;
    require(extension: 'shape', reply: Reply<ShapeExtension>): void;
    on(event: 'event', listener: (event: WindowEvent) => void): void;
    on(event: 'error', listener: () => void): void;
    terminate(): void;
  }
  export interface Display {
    client: Client;
    screen: { root: number }[];
    /** The bits in which the windows of one program differ. */
    resource_mask: number;
  }
  export const eventMask: Readonly<
    Record<
      | 'ButtonPress'
      | 'ButtonRelease'
      | 'EnterWindow'
      | 'PointerMotion'
      | 'StructureNotify'
      | 'SubstructureNotify'
      | 'SubstructureRedirect'
      | 'PropertyChange',
      number
    >
  >;
  export function createClient(options: { display: string }, ready: Reply<Display>): Client;
}
