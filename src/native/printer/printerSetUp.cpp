// Installs the printer « Ostrel PDF » for all users, and removes it. Each step looks at what is there: a second
// installation repairs the first, and one that was stopped half way is completed.
//
// Not trusted: the environment, which a user may have changed, and the folder for the data of all users, in which
// anybody may have been first.
#include "printerSetUp.h"
#include "spoolFolder.h"
#include <sddl.h>
#include <winspool.h>
#include <cwchar>
#include <string>
#include <vector>
using std::vector, std::wstring;

static const wchar_t PRINTER[] = L"Ostrel PDF";
static const wchar_t DRIVER[] = L"Microsoft Print To PDF";
static const wchar_t SYSTEM[] = L"Windows x64";
/**
 * The spooler keeps to the library that it has loaded. A new one therefore comes under names of its own, and the old
 * one goes.
 */
static const wchar_t MONITOR[] = L"Ostrel PDF " MARK;
static const wchar_t PORT[] = L"OSTREL-" MARK L":";
/** Ports of ours begin like this. */
static const wchar_t ANY_PORT[] = L"OSTREL-";
static const wchar_t LIBRARY[] = L"ostrel-port-" MARK L".dll";

static const wchar_t WAITING[] = L"\\Spool en attente";
static const wchar_t ADMINISTRATORS_WRITE[] = L"O:BAG:BAD:P(A;OICI;FA;;;SY)(A;OICI;FA;;;BA)(A;OICI;0x1200a9;;;WD)";
/** What lies in it has rights of its own: nobody else may read a print. */
static const wchar_t ALL_MAY_LIST[] = L"O:BAG:BAD:P(A;OICI;FA;;;SY)(A;OICI;FA;;;BA)(A;;0x1200a9;;;WD)";

/** As Windows gives them to a printer: all may print, and each one looks after his jobs. */
static const wchar_t ALL_MAY_PRINT[] = L"O:BAG:SYD:(A;;LCSWDTSDRCWDWO;;;BA)(A;OICIIO;GA;;;BA)(A;OIIO;GA;;;CO)"
                                       L"(A;;SWRC;;;WD)(A;CIIO;GX;;;WD)(A;;SWRC;;;S-1-15-2-1)(A;CIIO;GX;;;S-1-15-2-1)";

/** Each job is whole before it is printed, and stays in the queue, which tells whose a print is. */
static const DWORD KEPT = PRINTER_ATTRIBUTE_QUEUED | PRINTER_ATTRIBUTE_KEEPPRINTEDJOBS;

/** In ms. How long the spooler may take to let go of something. */
static const DWORD PATIENCE = 15'000;
static const DWORD PAUSE = 250;

static HANDLE journal = INVALID_HANDLE_VALUE;

static void note(const wstring &text) {
  SYSTEMTIME now;
  GetLocalTime(&now);
  wchar_t time[32];
  swprintf(time, ARRAYSIZE(time), L"%04d-%02d-%02d %02d:%02d:%02d ", now.wYear, now.wMonth, now.wDay, now.wHour,
           now.wMinute, now.wSecond);
  const wstring line = time + text + L"\r\n";
  vector<char> bytes(line.size() * 3);
  const int size =
      WideCharToMultiByte(CP_UTF8, 0, line.c_str(), line.size(), bytes.data(), bytes.size(), nullptr, nullptr);
  DWORD written;
  WriteFile(journal, bytes.data(), size, &written, nullptr);
}

/** Notes what was tried, and why it failed: by default with the last error of Windows. */
static bool noted(const wstring &step, bool isDone, DWORD error = 0) {
  // Not as the default above, which would be read before the step is taken.
  if (!error) error = GetLastError();
  wchar_t reason[512] = L"";
  const DWORD how = FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS | FORMAT_MESSAGE_MAX_WIDTH_MASK;
  if (!isDone) FormatMessageW(how, nullptr, error, 0, reason, ARRAYSIZE(reason), nullptr);
  note(step + (isDone ? wstring(L" : fait") : L" : échec " + std::to_wstring(error) + L" " + reason));
  return isDone;
}

/** Tries until it works, or the time is over. */
template <typename Attempt>
static bool patiently(Attempt attempt) {
  for (DWORD waited = 0; !attempt(); waited += PAUSE) {
    if (waited >= PATIENCE) return false;
    Sleep(PAUSE);
  }
  return true;
}

/** Access rights, written as Windows writes them. */
struct Rights : SECURITY_ATTRIBUTES {
  explicit Rights(const wchar_t *text) : SECURITY_ATTRIBUTES{sizeof(SECURITY_ATTRIBUTES), nullptr, FALSE} {
    ConvertStringSecurityDescriptorToSecurityDescriptorW(text, SDDL_REVISION_1, &lpSecurityDescriptor, nullptr);
  }
  ~Rights() { LocalFree(lpSecurityDescriptor); }
};

static wstring below(const wchar_t *name) {
  Path path;
  return sharedPath(path, name) ? path : L"";
}

/** The first of these names that nothing has. */
static wstring freeName(const wstring &name) {
  wstring path = name;
  for (int again = 2; GetFileAttributesW(path.c_str()) != INVALID_FILE_ATTRIBUTES; again++)
    path = name + L" " + std::to_wstring(again);
  return path;
}

/**
 * Opens the log, in a folder that is sure. One that a user may have made goes out of the way, with what he has laid in
 * it.
 */
static HANDLE begin(const wchar_t *action) {
  const wstring path = below(L"");
  const Rights rights(ADMINISTRATORS_WRITE);
  if (path.empty() || !rights.lpSecurityDescriptor) return INVALID_HANDLE_VALUE;
  HANDLE folder = INVALID_HANDLE_VALUE;
  wstring aside;
  patiently([&] {
    CreateDirectoryW(path.c_str(), (SECURITY_ATTRIBUTES *)&rights);
    folder = openFolder(path.c_str());
    if (folder != INVALID_HANDLE_VALUE) return true;
    if (GetLastError() != ERROR_ACCESS_DENIED) return false;
    aside = freeName(path + L" (écarté)");
    // An empty folder and a link go for good.
    if (MoveFileExW(path.c_str(), aside.c_str(), 0)) RemoveDirectoryW(aside.c_str());
    return false;
  });
  if (folder == INVALID_HANDLE_VALUE) return folder;
  journal = CreateFileW(below(L"\\imprimante.log").c_str(), FILE_APPEND_DATA, FILE_SHARE_READ, nullptr, OPEN_ALWAYS,
                        FILE_ATTRIBUTE_NORMAL | FILE_FLAG_OPEN_REPARSE_POINT, nullptr);
  note(action);
  if (!aside.empty()) note(L"Le dossier n’était pas sûr. Il est devenu « " + aside + L" », s’il n’était pas vide.");
  return folder;
}

/** A function of the spooler, from the folder of Windows alone: beside this program may lie anything. */
static void *fromSpooler(const char *name) {
  static const HMODULE library = LoadLibraryExW(L"winspool.drv", nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
  return (void *)GetProcAddress(library, name);
}
#define SPOOLER(name) ((decltype(&name))fromSpooler(#name))

/** Asks for a table of the spooler, with as much room as it needs. Without an answer it has no rows. */
template <typename Row, typename Ask>
static vector<BYTE> table(Ask ask, DWORD &count) {
  vector<BYTE> room(sizeof(Row));
  DWORD needed = 0;
  count = 0;
  while (!ask(room.data(), (DWORD)room.size(), &needed, &count)) {
    count = 0;
    if (GetLastError() != ERROR_INSUFFICIENT_BUFFER || needed <= room.size()) break;
    room.resize(needed);
  }
  return room;
}

/** Some offices have turned off the service that prints. */
static bool hasSpooler() {
  DWORD size, count;
  return SPOOLER(EnumMonitorsW)(nullptr, 1, nullptr, 0, &size, &count) || GetLastError() == ERROR_INSUFFICIENT_BUFFER;
}

static bool hasDriver() {
  DWORD count;
  const auto drivers = table<DRIVER_INFO_1W>(
      [](auto... room) { return SPOOLER(EnumPrinterDriversW)(nullptr, (LPWSTR)SYSTEM, 1, room...); }, count);
  for (DWORD at = 0; at < count; at++)
    if (!_wcsicmp(((const DRIVER_INFO_1W *)drivers.data())[at].pName, DRIVER)) return true;
  return false;
}

/** Windows has it in store, unless its feature is turned off. */
static bool addDriver() {
  using Install = HRESULT WINAPI(LPCWSTR server, LPCWSTR description, LPCWSTR driver, LPCWSTR system, DWORD how);
  const auto install = (Install *)fromSpooler("InstallPrinterDriverFromPackageW");
  const HRESULT result =
      install ? install(nullptr, nullptr, DRIVER, SYSTEM, 0) : HRESULT_FROM_WIN32(ERROR_PROC_NOT_FOUND);
  return noted(wstring(L"Pilote « ") + DRIVER + L" »", SUCCEEDED(result), result);
}

static wstring systemFile(const wstring &name) {
  Path folder;
  return GetSystemDirectoryW(folder, MAX_PATH) ? wstring(folder) + L"\\" + name : L"";
}

/** Deletes a library. One that the spooler still has loaded loses its name, and goes with the next start of Windows. */
static bool removeLibrary(const wstring &name) {
  const wstring path = systemFile(name);
  if (DeleteFileW(path.c_str()) || GetLastError() == ERROR_FILE_NOT_FOUND) return true;
  const wstring former = freeName(path + L".ancien");
  return MoveFileExW(path.c_str(), former.c_str(), 0) &&
         MoveFileExW(former.c_str(), nullptr, MOVEFILE_DELAY_UNTIL_REBOOT);
}

static bool writeLibrary() {
  const HRSRC place = FindResourceW(nullptr, L"MONITOR", (LPCWSTR)RT_RCDATA);
  const HGLOBAL resource = place ? LoadResource(nullptr, place) : nullptr;
  if (!resource) return false;
  const void *bytes = LockResource(resource);
  const DWORD size = SizeofResource(nullptr, place);
  const wstring path = systemFile(LIBRARY);

  DWORD count = 0;
  vector<BYTE> present(size + 1);
  HANDLE file =
      CreateFileW(path.c_str(), GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_DELETE, nullptr, OPEN_EXISTING, 0, nullptr);
  if (file != INVALID_HANDLE_VALUE) {
    const bool isRead = ReadFile(file, present.data(), size + 1, &count, nullptr);
    CloseHandle(file);
    if (isRead && count == size && !memcmp(present.data(), bytes, size)) return true;
    if (!removeLibrary(LIBRARY)) return false;
  }
  file = CreateFileW(path.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_NEW, 0, nullptr);
  if (file == INVALID_HANDLE_VALUE) return false;
  const bool isWritten = WriteFile(file, bytes, size, &count, nullptr) && count == size && FlushFileBuffers(file);
  const DWORD error = GetLastError();
  CloseHandle(file);
  SetLastError(error);
  return isWritten;
}

static bool addMonitor() {
  MONITOR_INFO_2W monitor = {(LPWSTR)MONITOR, (LPWSTR)SYSTEM, (LPWSTR)LIBRARY};
  return SPOOLER(AddMonitorW)(nullptr, 2, (BYTE *)&monitor) || GetLastError() == ERROR_PRINT_MONITOR_ALREADY_INSTALLED;
}

/** Removes the monitors of ours, apart from one that is still needed. Their ports go with them. */
static bool removeMonitors(const wstring &needed) {
  DWORD count;
  const auto monitors =
      table<MONITOR_INFO_2W>([](auto... room) { return SPOOLER(EnumMonitorsW)(nullptr, 2, room...); }, count);
  bool areGone = true;
  for (DWORD at = 0; at < count; at++) {
    const auto &[name, system, library] = ((const MONITOR_INFO_2W *)monitors.data())[at];
    if (wcsncmp(name, PRINTER, ARRAYSIZE(PRINTER) - 1) || name == needed) continue;
    // The spooler may still be at the last job.
    const bool isGone = patiently([&] { return SPOOLER(DeleteMonitorW)(nullptr, (LPWSTR)SYSTEM, name); });
    areGone &= noted(wstring(L"Retrait du port « ") + name + L" »", isGone && noted(library, removeLibrary(library)));
  }
  return areGone;
}

static HANDLE openPrinter(const wchar_t *name, ACCESS_MASK access = PRINTER_ALL_ACCESS) {
  PRINTER_DEFAULTSW wanted = {nullptr, nullptr, access};
  HANDLE printer;
  return SPOOLER(OpenPrinterW)((LPWSTR)name, &printer, &wanted) ? printer : nullptr;
}

/** With the jobs of its queue: as long as there is one, Windows keeps the printer. */
static bool deletePrinter(const wchar_t *name = PRINTER) {
  const HANDLE printer = openPrinter(name);
  if (!printer) return GetLastError() == ERROR_INVALID_PRINTER_NAME || GetLastError() == ERROR_PRINTER_DELETED;
  SPOOLER(SetPrinterW)(printer, 0, nullptr, PRINTER_CONTROL_PURGE);
  const bool isDeleted = SPOOLER(DeletePrinter)(printer);
  const DWORD error = GetLastError();
  SPOOLER(ClosePrinter)(printer);
  SetLastError(error);
  return isDeleted && patiently([&] {
           const HANDLE left = openPrinter(name);
           if (left) SPOOLER(ClosePrinter)(left);
           SetLastError(ERROR_BUSY);
           return !left;
         });
}

/** Also one that somebody has given another name, or made for our port: Windows keeps a port that is in use. */
static bool deletePrinters() {
  DWORD count;
  const auto printers = table<PRINTER_INFO_2W>(
      [](auto... room) { return SPOOLER(EnumPrintersW)(PRINTER_ENUM_LOCAL, nullptr, 2, room...); }, count);
  bool areGone = noted(L"Imprimante", deletePrinter());
  for (DWORD at = 0; at < count; at++) {
    const auto &printer = ((const PRINTER_INFO_2W *)printers.data())[at];
    if (!wcsncmp(printer.pPortName, ANY_PORT, ARRAYSIZE(ANY_PORT) - 1) && wcscmp(printer.pPrinterName, PRINTER))
      areGone &= noted(wstring(L"Imprimante « ") + printer.pPrinterName + L" »", deletePrinter(printer.pPrinterName));
  }
  return areGone;
}

/** The spooler may learn of a new port only by being told to add it. */
static bool addPort() {
  const HANDLE monitor = openPrinter((wstring(L",XcvMonitor ") + MONITOR).c_str(), SERVER_ACCESS_ADMINISTER);
  if (!monitor) return false;
  DWORD needed, error = 0;
  const bool isAsked = SPOOLER(XcvDataW)(monitor, L"AddPort", (BYTE *)PORT, sizeof PORT, nullptr, 0, &needed, &error);
  SPOOLER(ClosePrinter)(monitor);
  return noted(L"Annonce du port", isAsked && !error, error);
}

/** Tries again when the spooler doesn't know the port. */
template <typename Attempt>
static auto withPort(Attempt attempt) {
  const auto result = attempt();
  return result || GetLastError() != ERROR_UNKNOWN_PORT || !addPort() ? result : attempt();
}

/** What a printer needs to be ours. */
static void describe(PRINTER_INFO_2W &facts) {
  facts.pPortName = (LPWSTR)PORT;
  facts.pDriverName = (LPWSTR)DRIVER;
  facts.pPrintProcessor = (LPWSTR)L"winprint";
  facts.pDatatype = (LPWSTR)L"RAW";
  facts.Attributes = (facts.Attributes | KEPT) & ~(PRINTER_ATTRIBUTE_DIRECT | PRINTER_ATTRIBUTE_WORK_OFFLINE);
}

/** Puts right what is wrong with the printer. Whoever has chosen it as his default printer keeps it. */
static bool repairPrinter(HANDLE printer) {
  DWORD count;
  auto facts = table<PRINTER_INFO_2W>([&](BYTE *room, DWORD size, DWORD *needed,
                                          DWORD *) { return SPOOLER(GetPrinterW)(printer, 2, room, size, needed); },
                                      count);
  auto &now = *(PRINTER_INFO_2W *)facts.data();
  if (!now.pPortName || !now.pDriverName) return false;
  // Any user may add a printer, under this name too, and could then read and redirect what others print. Wine knows no
  // such rights.
  const Rights rights(ALL_MAY_PRINT);
  PRINTER_INFO_3 access = {rights.lpSecurityDescriptor};
  if (now.pSecurityDescriptor && !SPOOLER(SetPrinterW)(printer, 3, (BYTE *)&access, 0)) return false;
  if (now.Status & PRINTER_STATUS_PAUSED) SPOOLER(SetPrinterW)(printer, 0, nullptr, PRINTER_CONTROL_RESUME);
  now.pSecurityDescriptor = nullptr;
  // That of another driver means nothing to this one.
  if (_wcsicmp(now.pDriverName, DRIVER)) now.pDevMode = nullptr;
  describe(now);
  return withPort([&] { return SPOOLER(SetPrinterW)(printer, 2, facts.data(), 0); });
}

static bool havePrinter() {
  if (const HANDLE present = openPrinter(PRINTER)) {
    const bool isSound = repairPrinter(present);
    SPOOLER(ClosePrinter)(present);
    if (isSound) return true;
    if (!deletePrinter()) return false;
  }
  PRINTER_INFO_2W facts = {};
  facts.pPrinterName = (LPWSTR)PRINTER;
  describe(facts);
  const HANDLE printer = withPort([&] { return SPOOLER(AddPrinterW)(nullptr, 2, (BYTE *)&facts); });
  if (printer) SPOOLER(ClosePrinter)(printer);
  return printer;
}

/** Prints that still waited when the printer was removed are there again. */
static bool haveSpool() {
  const wstring spool = below(L"\\Spool");
  const Rights rights(ALL_MAY_LIST);
  if (!MoveFileExW(below(WAITING).c_str(), spool.c_str(), 0) &&
      !CreateDirectoryW(spool.c_str(), (SECURITY_ATTRIBUTES *)&rights) && GetLastError() != ERROR_ALREADY_EXISTS)
    return false;
  const SECURITY_INFORMATION all = OWNER_SECURITY_INFORMATION | DACL_SECURITY_INFORMATION;
  if (!SetFileSecurityW(spool.c_str(), all, rights.lpSecurityDescriptor)) return false;
  const HANDLE folder = openFolder(spool.c_str());
  if (folder == INVALID_HANDLE_VALUE) return false;
  return CloseHandle(folder);
}

/** Nothing is lost of what lies there. A print that is just being written holds it. */
static bool removeSpool() {
  const wstring spool = below(L"\\Spool");
  return patiently([&] {
    return RemoveDirectoryW(spool.c_str()) || GetLastError() == ERROR_FILE_NOT_FOUND ||
           MoveFileExW(spool.c_str(), freeName(below(WAITING)).c_str(), 0);
  });
}

/**
 * Where the program is installed for all users it starts with each one's session: the prints of somebody who has never
 * opened it would wait for ever.
 */
static void startForAll(bool isWanted) {
  const auto name = PRINTER, commands = L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run";
  const auto program = L"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\OstrelPDF";
  RegDeleteKeyValueW(HKEY_LOCAL_MACHINE, commands, name);
  Path folder;
  DWORD size = sizeof folder;
  const DWORD kind = RRF_RT_REG_SZ;
  if (!isWanted || RegGetValueW(HKEY_LOCAL_MACHINE, program, L"InstallLocation", kind, nullptr, folder, &size)) return;
  const wstring command = L"\"" + wstring(folder) + L"\\Ostrel PDF.exe\" --imprimante";
  const DWORD length = (command.size() + 1) * sizeof(wchar_t);
  const DWORD error = RegSetKeyValueW(HKEY_LOCAL_MACHINE, commands, name, REG_SZ, command.c_str(), length);
  noted(L"Démarrage avec chaque session", !error, error);
}

/** Adding and removing monitors takes a right that administrators have, and have to turn on. */
static void turnOnRight(const wchar_t *name) {
  HANDLE token;
  TOKEN_PRIVILEGES right = {1, {{{}, SE_PRIVILEGE_ENABLED}}};
  if (!OpenProcessToken(GetCurrentProcess(), TOKEN_ADJUST_PRIVILEGES, &token)) return;
  if (LookupPrivilegeValueW(nullptr, name, &right.Privileges[0].Luid))
    AdjustTokenPrivileges(token, FALSE, &right, 0, nullptr, nullptr);
  CloseHandle(token);
}

Outcome obstacle() {
  USHORT process, machine;
  if (IsWow64Process2(GetCurrentProcess(), &process, &machine) && machine == IMAGE_FILE_MACHINE_ARM64)
    return WINDOWS_ON_ARM;
  // Windows then loads no port but its own. The first is set by a rule of the company, the second by the user.
  for (const auto name : {L"WindowsProtectedPrintGroupPolicyState", L"WindowsProtectedPrintMode"}) {
    DWORD isOn = 0, size = sizeof isOn;
    RegGetValueW(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Policies\\Microsoft\\Windows NT\\Printers\\WPP", name,
                 RRF_RT_REG_DWORD, nullptr, &isOn, &size);
    if (isOn == 1) return PROTECTED_PRINTING;
  }
  return DONE;
}

Outcome installPrinter() {
  if (begin(L"Installation de l’imprimante " MARK) == INVALID_HANDLE_VALUE) return FAILED;
  turnOnRight(SE_LOAD_DRIVER_NAME);
  if (!noted(L"Service d’impression", hasSpooler())) return FAILED;
  if (!hasDriver() && !addDriver()) return NO_DRIVER;
  const bool isDone = noted(LIBRARY, writeLibrary()) && noted(L"Port", addMonitor()) &&
                      noted(L"Imprimante", havePrinter()) &&
                      // The program takes the printer for installed once this is there.
                      noted(L"Dossier des impressions", haveSpool());
  // Prints arrive, even if a former port still stands about.
  if (isDone) {
    removeMonitors(MONITOR);
    startForAll(true);
  }
  return isDone ? DONE : FAILED;
}

Outcome removePrinter() {
  const HANDLE folder = begin(L"Retrait de l’imprimante");
  if (folder == INVALID_HANDLE_VALUE) return FAILED;
  turnOnRight(SE_LOAD_DRIVER_NAME);
  const bool isDone = noted(L"Service d’impression", hasSpooler()) &&
                      noted(L"Dossier des impressions", removeSpool()) && deletePrinters() && removeMonitors(L"");
  if (!isDone) return FAILED;
  CloseHandle(journal);
  CloseHandle(folder);
  startForAll(false);
  DeleteFileW(below(L"\\imprimante.log").c_str());
  // It stays for prints that wait.
  RemoveDirectoryW(below(L"").c_str());
  return DONE;
}
