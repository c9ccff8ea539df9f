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
  }
  export interface ResourceExtension {
    QueryClientIds(ask: { client: number; mask: 2 }[], reply: Reply<{ value: number[] }[]>): void;
  }
  export interface Client {
    AllocID(): number;
    CreateWindow(window: number, parent: number, x: number, y: number, width: number, height: number): void;
    ReparentWindow(window: number, parent: number, x: number, y: number): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    ChangeWindowAttributes(window: number, values: { eventMask?: number; backgroundPixmap?: number }): void;
    InternAtom(onlyExisting: boolean, name: string, reply: Reply<number>): void;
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
    QueryPointer(window: number, reply: Reply<{ rootX: number; rootY: number }>): void;
    require(extension: 'res', reply: Reply<ResourceExtension>): void;
    on(event: 'event', listener: (event: WindowEvent) => void): void;
    on(event: 'error', listener: () => void): void;
    terminate(): void;
  }
  export interface Display {
    client: Client;
    screen: { root: number }[];
  }
  export const eventMask: Readonly<
    Record<'StructureNotify' | 'SubstructureNotify' | 'SubstructureRedirect' | 'PropertyChange', number>
  >;
  export function createClient(options: { display: string }, ready: Reply<Display>): Client;
}
