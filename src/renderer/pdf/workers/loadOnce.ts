/**
 * For a module that is wanted again and again: the browser answers each `import()` only after all else that the page has
 * to do, though the module be there. One that could not be loaded is tried again.
 */
export function loadOnce<Module>(load: () => Promise<Module>) {
  let loading: Promise<Module> | undefined;
  return () => {
    loading ??= load().catch(error => {
      loading = undefined;
      throw error;
    });
    return loading;
  };
}
