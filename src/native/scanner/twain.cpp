// `twain-liste` and `twain-numeriser`: src/main/tools/README.md tells what they get and answer.
// Drivers of scanners run in this process: code of others, often twenty years old, which crashes, hangs and says what isn't
// so. What it gives is checked before it is used, and each page is a file before the next one is asked for.
#include <optional>
#include "answer.h"
#include "inFront.h"
#include "manager.h"
#include "scan.h"

static HWND parent;
static TwUserInterface shown = {TRUE, FALSE, nullptr};

static Answer listSources() {
  std::string names;
  if (openManager(parent))
    findSource([&] {
      names += (names.empty() ? "" : ",") + quoted(utf8(sourceName()));
      return false;
    });
  return {"[" + names + "]", 0};
}

static Answer scan(const std::wstring &name, const std::wstring &folder) {
  ULONG_PTR drawing;
  const Gdiplus::GdiplusStartupInput usual;
  Gdiplus::GdiplusStartup(&drawing, &usual, nullptr);
  spendHiddenWindow();
  takeKeyboard(parent);
  if (programWindow) CloseHandle(CreateThread(nullptr, 0, stayAbove, nullptr, 0, nullptr));
  if (!openManager(parent)) return status("NODSM");
  if (!findSource([&] { return sourceName() == name; })) return status("NODEVICE");
  if (askManager(DAT_IDENTITY, MSG_OPENDS, &source) != TWRC_SUCCESS) return notUsable(nullptr);
  askForAllPages();
  shown.parent = parent;
  const WORD result = askSource(DG_CONTROL, DAT_USERINTERFACE, MSG_ENABLEDS, &shown);
  if (result == TWRC_FAILURE) return notUsable(&source);
  return result != TWRC_CANCEL && isScanAsked(parent, folder) ? takePages(folder) : status("ok");
}

/** The exit code, once the answer is out: a driver that fails after it changes nothing. */
static std::optional<int> told;

/** Windows would first look into what has happened, and the core wait for it. */
static LONG WINAPI endCrashed(EXCEPTION_POINTERS *crash) {
  endNow(told.value_or(static_cast<int>(crash->ExceptionRecord->ExceptionCode)));
}

static DWORD WINAPI endHung(void *) {
  constexpr DWORD LONGEST_CLOSING_MS = 3'000;
  Sleep(LONGEST_CLOSING_MS);
  endNow(*told);
}

/** Lets the scanner go: the next scan would find some busy. */
static void closeSource() {
  // Drivers put others in its place.
  SetUnhandledExceptionFilter(endCrashed);
  CloseHandle(CreateThread(nullptr, 0, endHung, nullptr, 0, nullptr));
  TwPending pending{};
  askSource(DG_CONTROL, DAT_PENDINGXFERS, MSG_ENDXFER, &pending);
  askSource(DG_CONTROL, DAT_PENDINGXFERS, MSG_RESET, &pending);
  askSource(DG_CONTROL, DAT_USERINTERFACE, MSG_DISABLEDS, &shown);
  askManager(DAT_IDENTITY, MSG_CLOSEDS, &source);
  askManager(DAT_PARENT, MSG_CLOSEDSM, &parent);
}

int wmain(int count, wchar_t **arguments) {
  SetErrorMode(SEM_FAILCRITICALERRORS | SEM_NOGPFAULTERRORBOX);
  SetUnhandledExceptionFilter(endCrashed);
  keepOutput();
  const auto option = [&](std::wstring_view name) {
    for (int at = 2; at + 1 < count; at++)
      if (arguments[at] == name) return std::wstring(arguments[at + 1]);
    return std::wstring();
  };
  const wchar_t *owner = _wgetenv(L"OSTREL_OWNER");
  programWindow = owner ? reinterpret_cast<HWND>(static_cast<UINT_PTR>(_wcstoui64(owner, nullptr, 10))) : nullptr;
  if (!IsWindow(programWindow)) programWindow = nullptr;
  parent = makeParent();

  const std::wstring_view command = count > 1 ? arguments[1] : L"";
  const Answer answer = command == L"twain-liste"       ? listSources()
                        : command == L"twain-numeriser" ? scan(option(L"--source"), option(L"--dossier"))
                                                        : failure("Commande inconnue");
  writeLine(answer.json);
  told = answer.code;
  if (shown.parent) closeSource();
  endNow(*told);
}
