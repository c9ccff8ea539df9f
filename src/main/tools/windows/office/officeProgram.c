// Stands for Word: a program of its own, which never comes back from opening a document. By then a file beside the
// document has the number of its process. One object plays all others, and takes whatever it is told.
#define COBJMACROS
#include <windows.h>
#include <initguid.h>
#include <oleauto.h>
#include <stdio.h>

enum { ANYTHING, COUNT, VISIBLE, HWND_OF, OPEN };
static const WCHAR *const NAMES[] = {L"", L"Count", L"Visible", L"Hwnd", L"Open"};
static HWND window;

static HRESULT give(void *self, REFIID own, REFIID kind, void **found) {
  *found = IsEqualIID(kind, &IID_IUnknown) || IsEqualIID(kind, own) ? self : NULL;
  return *found ? S_OK : E_NOINTERFACE;
}
static HRESULT WINAPI query(IDispatch *self, REFIID kind, void **found) {
  return give(self, &IID_IDispatch, kind, found);
}
static ULONG WINAPI keep(IDispatch *self) { return 1; }
static HRESULT WINAPI count_types(IDispatch *self, UINT *count) { return *count = 0, S_OK; }
static HRESULT WINAPI get_type(IDispatch *self, UINT at, LCID language, ITypeInfo **type) { return E_NOTIMPL; }

static HRESULT WINAPI find_names(IDispatch *self, REFIID none, LPOLESTR *names, UINT count, LCID language, DISPID *ids) {
  for (UINT at = 0; at < count; at++) {
    ids[at] = ANYTHING;
    for (int id = COUNT; id <= OPEN; id++)
      if (!lstrcmpiW(names[at], NAMES[id])) ids[at] = id;
  }
  return S_OK;
}

static void open_document(DISPPARAMS *given) {
  WCHAR path[MAX_PATH];
  // What is named comes as it was written: the path first.
  swprintf(path, MAX_PATH, L"%ls.process", V_BSTR(&given->rgvarg[0]));
  FILE *file = _wfopen(path, L"w");
  fprintf(file, "%lu\n", GetCurrentProcessId());
  fclose(file);
  Sleep(INFINITE);
}

static HRESULT WINAPI invoke(IDispatch *self, DISPID id, REFIID none, LCID language, WORD how, DISPPARAMS *given,
                             VARIANT *answer, EXCEPINFO *failure, UINT *wrong) {
  if (id == OPEN) open_document(given);
  if (!answer) return S_OK;
  V_VT(answer) = id == ANYTHING ? VT_DISPATCH : VT_I4;
  if (id == ANYTHING) V_DISPATCH(answer) = self;
  else V_I4(answer) = id == HWND_OF ? (LONG)(LONG_PTR)window : 0;
  return S_OK;
}

static IDispatchVtbl object_table = {query, keep, keep, count_types, get_type, find_names, invoke};
static IDispatch object = {&object_table};

static HRESULT WINAPI query_factory(IClassFactory *self, REFIID kind, void **found) {
  return give(self, &IID_IClassFactory, kind, found);
}
static ULONG WINAPI keep_factory(IClassFactory *self) { return 1; }
static HRESULT WINAPI create(IClassFactory *self, IUnknown *outer, REFIID kind, void **made) {
  return query(&object, kind, made);
}
static HRESULT WINAPI lock(IClassFactory *self, BOOL is_locked) { return S_OK; }
static IClassFactoryVtbl factory_table = {query_factory, keep_factory, keep_factory, create, lock};
static IClassFactory factory = {&factory_table};

int main(void) {
  CLSID kind;
  DWORD registration;
  MSG message;
  CoInitializeEx(NULL, COINIT_APARTMENTTHREADED);
  window = CreateWindowExW(0, L"STATIC", NULL, 0, 0, 0, 0, 0, HWND_MESSAGE, NULL, NULL, NULL);
  CLSIDFromProgID(L"Word.Application", &kind);
  CoRegisterClassObject(&kind, (IUnknown *)&factory, CLSCTX_LOCAL_SERVER, REGCLS_SINGLEUSE, &registration);
  while (GetMessageW(&message, NULL, 0, 0) > 0) DispatchMessageW(&message);
  return 0;
}
