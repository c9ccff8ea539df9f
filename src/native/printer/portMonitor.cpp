// The port of the printer « Ostrel PDF ». The spooler of Windows loads this library and gives it what the driver makes
// of each job, a PDF, which becomes a file of its own in the spool folder. A crash in here stops all printing on the
// computer: nothing throws, each allocation is checked, and nothing waits for anybody.
//
// Not trusted: the bytes of a print, its number, which comes again, and what lies in the folder.
#include "spoolFolder.h"
#include <sddl.h>
#include <winspool.h>
#include <winsplp.h>
#include <winternl.h>
#include <cwchar>

static const wchar_t PORT[] = L"OSTREL-" MARK L":";
/** Names that are tried for a print, as the number of its job comes again. */
static const DWORD MOST_NAMES = 9999;

/** The job that the port is at. Handles are null when there is none. */
struct Print {
  HANDLE folder;
  HANDLE file;
  HANDLE printer;
  Path spool;
  DWORD job;
  /** Why a part of it is missing, or 0. */
  DWORD error;
  alignas(JOB_INFO_1W) BYTE facts[0x10000];
};

/**
 * The spooler lends this thread the rights of whoever prints. He may create nothing in the folder, the system may: its
 * rights count while this lives.
 */
struct AsSystem {
  HANDLE user = nullptr;
  DWORD error = 0;
  AsSystem() {
    const bool isLent = OpenThreadToken(GetCurrentThread(), TOKEN_QUERY | TOKEN_IMPERSONATE, TRUE, &user);
    if (isLent ? !RevertToSelf() : GetLastError() != ERROR_NO_TOKEN) error = GetLastError();
  }
  ~AsSystem() {
    if (!user) return;
    // Without memory this fails, and the spooler would go on for the user with all rights.
    for (int again = 0; !SetThreadToken(nullptr, user) && again < 100; again++) Sleep(10);
    CloseHandle(user);
  }
};

static const JOB_INFO_1W *jobFacts(Print &print) {
  DWORD needed;
  return GetJobW(print.printer, print.job, 1, print.facts, sizeof print.facts, &needed) ? (JOB_INFO_1W *)print.facts
                                                                                        : nullptr;
}

using Account = BYTE[SECURITY_MAX_SID_SIZE];

/** How many people of this name are logged on. */
static int loggedOn(const wchar_t *name, Account &account) {
  int found = 0;
  wchar_t key[256], user[256], domain[256];
  for (DWORD at = 0, length = ARRAYSIZE(key);
       !RegEnumKeyExW(HKEY_USERS, at, key, &length, nullptr, nullptr, nullptr, nullptr);
       at++, length = ARRAYSIZE(key)) {
    PSID id;
    if (!ConvertStringSidToSidW(key, &id)) continue;
    DWORD userLength = ARRAYSIZE(user), domainLength = ARRAYSIZE(domain);
    SID_NAME_USE kind;
    if (LookupAccountSidW(nullptr, id, user, &userLength, domain, &domainLength, &kind) && !_wcsicmp(user, name))
      found += CopySid(sizeof account, account, id);
    LocalFree(id);
  }
  return found;
}

/** Whose print it is. */
static bool findOwner(HANDLE user, Print &print, Account &account) {
  struct {
    TOKEN_USER user;
    Account account;
  } facts;
  HANDLE own = nullptr;
  DWORD size;
  if (!user && !OpenProcessToken(GetCurrentProcess(), TOKEN_QUERY, &own)) return false;
  const bool isKnown = GetTokenInformation(user ? user : own, TokenUser, &facts, sizeof facts, &size) &&
                       CopySid(sizeof account, account, facts.user.User.Sid);
  if (own) CloseHandle(own);
  const bool isService =
      isKnown && (IsWellKnownSid(account, WinLocalSystemSid) || IsWellKnownSid(account, WinLocalServiceSid) ||
                  IsWellKnownSid(account, WinNetworkServiceSid));
  if (!isService) return isKnown;

  // A part of the system brings the print of somebody else. The queue has his name, mostly without a domain: two may
  // bear it.
  const JOB_INFO_1W *job = jobFacts(print);
  if (!job || !job->pUserName) return false;
  const int people = wcschr(job->pUserName, L'\\') ? 0 : loggedOn(job->pUserName, account);
  if (people) return people == 1;
  wchar_t domain[256];
  DWORD accountSize = sizeof account, domainLength = ARRAYSIZE(domain);
  SID_NAME_USE kind;
  return LookupAccountNameW(nullptr, job->pUserName, account, &accountSize, domain, &domainLength, &kind);
}

/** The system may do all with a print, its owner may read and delete it, and nobody else anything. */
static PSECURITY_DESCRIPTOR rightsFor(PSID owner) {
  wchar_t *id, text[256];
  PSECURITY_DESCRIPTOR rights = nullptr;
  if (!ConvertSidToStringSidW(owner, &id)) return nullptr;
  if (SUCCEEDED(StringCchPrintfW(text, ARRAYSIZE(text), L"O:SYG:SYD:P(A;;FA;;;SY)(A;;0x130089;;;%ls)", id)))
    ConvertStringSecurityDescriptorToSecurityDescriptorW(text, SDDL_REVISION_1, &rights, nullptr);
  LocalFree(id);
  return rights;
}

/** The name of a print, the first or a later one for this number. */
static bool nameOf(Path &path, const Print &print, DWORD again, const wchar_t *kind) {
  wchar_t number[16] = L"";
  if (again > 1) StringCchPrintfW(number, ARRAYSIZE(number), L"-%lu", again);
  return SUCCEEDED(
      StringCchPrintfW(path, MAX_PATH, L"%ls\\impression-%lu%ls.%ls", print.spool, print.job, number, kind));
}

/** Something has this name, or had it and is still being deleted. */
static bool isTaken(DWORD error) {
  return error == ERROR_FILE_EXISTS || error == ERROR_ALREADY_EXISTS || error == ERROR_ACCESS_DENIED;
}

static bool liesIn(HANDLE folder, HANDLE file) {
  Path at, path;
  const DWORD length = GetFinalPathNameByHandleW(folder, at, MAX_PATH, VOLUME_NAME_NT);
  const DWORD whole = GetFinalPathNameByHandleW(file, path, MAX_PATH, VOLUME_NAME_NT);
  return length && length < whole && whole < MAX_PATH && !wmemcmp(at, path, length) && path[length] == L'\\' &&
         !wcschr(path + length + 1, L'\\');
}

static HANDLE openSpool(Path &path) {
  Path above;
  if (!sharedPath(above, L"") || !sharedPath(path, L"\\Spool")) return INVALID_HANDLE_VALUE;
  const HANDLE outer = openFolder(above);
  if (outer == INVALID_HANDLE_VALUE) return outer;
  CloseHandle(outer);
  return openFolder(path);
}

static void close(Print &print) {
  if (print.file) CloseHandle(print.file);
  if (print.folder) CloseHandle(print.folder);
  if (print.printer) ClosePrinter(print.printer);
  print.file = print.folder = print.printer = nullptr;
}

static void discard(Print &print) {
  FILE_DISPOSITION_INFO gone = {TRUE};
  if (print.file) SetFileInformationByHandle(print.file, FileDispositionInfo, &gone, sizeof gone);
  close(print);
}

/** Returns the error of Windows, or 0. */
static DWORD begin(Print &print, HANDLE user, LPWSTR printer, DWORD job) {
  print.job = job;
  print.error = 0;
  if (!OpenPrinterW(printer, &print.printer, nullptr)) return print.printer = nullptr, GetLastError();
  const HANDLE folder = openSpool(print.spool);
  if (folder == INVALID_HANDLE_VALUE) return GetLastError();
  print.folder = folder;
  Account owner;
  if (!findOwner(user, print, owner)) return ERROR_NONE_MAPPED;
  SECURITY_ATTRIBUTES security = {sizeof security, rightsFor(owner), FALSE};
  if (!security.lpSecurityDescriptor) return ERROR_NOT_ENOUGH_MEMORY;

  DWORD error = ERROR_FILE_EXISTS;
  Path path;
  for (DWORD again = 1; again <= MOST_NAMES && !print.file && isTaken(error); again++) {
    if (!nameOf(path, print, again, L"part")) break;
    const HANDLE file = CreateFileW(path, GENERIC_READ | GENERIC_WRITE | DELETE, 0, &security, CREATE_NEW,
                                    FILE_ATTRIBUTE_NORMAL | FILE_FLAG_OPEN_REPARSE_POINT, nullptr);
    error = GetLastError();
    if (file != INVALID_HANDLE_VALUE) print.file = file;
  }
  LocalFree(security.lpSecurityDescriptor);
  if (!print.file) return error;
  return liesIn(print.folder, print.file) ? 0 : ERROR_ACCESS_DENIED;
}

/** Programs may send anything to a printer. Only a PDF that has its end is a print. */
static bool isWhole(HANDLE file) {
  char text[1024];
  LARGE_INTEGER size, place = {};
  DWORD read;
  if (!GetFileSizeEx(file, &size) || !SetFilePointerEx(file, place, nullptr, FILE_BEGIN)) return false;
  if (!ReadFile(file, text, 5, &read, nullptr) || read != 5 || memcmp(text, "%PDF-", 5)) return false;
  place.QuadPart = size.QuadPart > (LONGLONG)sizeof text ? size.QuadPart - sizeof text : 0;
  if (!SetFilePointerEx(file, place, nullptr, FILE_BEGIN) || !ReadFile(file, text, sizeof text, &read, nullptr))
    return false;
  while (read && strchr(" \t\r\n\f\v", text[read - 1])) read--;
  return read >= 5 && !memcmp(text + read - 5, "%%EOF", 5);
}

static bool isCancelled(Print &print) {
  const JOB_INFO_1W *job = jobFacts(print);
  return job && job->Status & (JOB_STATUS_DELETING | JOB_STATUS_DELETED);
}

/** Nobody sees a print before it is whole, and none takes the place of another. */
static bool giveName(Print &print) {
  struct {
    FILE_RENAME_INFO info;
    Path rest;
  } target = {};
  Path path;
  for (DWORD again = 1; again <= MOST_NAMES && nameOf(path, print, again, L"pdf"); again++) {
    // Without its folder, which Windows would open: whoever has that open could refuse.
    const wchar_t *name = path + wcslen(print.spool) + 1;
    const size_t length = wcslen(name);
    target.info.FileNameLength = length * sizeof *name;
    wmemcpy(target.info.FileName, name, length + 1);
    const auto rename = [&] {
      IO_STATUS_BLOCK result;
      return RtlNtStatusToDosError(
          NtSetInformationFile(print.file, &result, &target, sizeof target, FileRenameInformation));
    };
    DWORD error = rename();
    // Wine wants the folder.
    if (error == ERROR_BAD_PATHNAME) target.info.RootDirectory = print.folder, error = rename();
    if (!error) return true;
    if (!isTaken(error)) return false;
  }
  return false;
}

static BOOL WINAPI openPort(HANDLE, LPWSTR, PHANDLE port) {
  *port = HeapAlloc(GetProcessHeap(), HEAP_ZERO_MEMORY, sizeof(Print));
  if (!*port) SetLastError(ERROR_NOT_ENOUGH_MEMORY);
  return *port != nullptr;
}

static BOOL WINAPI closePort(HANDLE port) {
  {
    AsSystem system;
    discard(*(Print *)port);
  }
  return HeapFree(GetProcessHeap(), 0, port);
}

static BOOL WINAPI startDoc(HANDLE port, LPWSTR printer, DWORD job, DWORD, LPBYTE) {
  auto &print = *(Print *)port;
  DWORD error;
  {
    AsSystem system;
    // Of a job that has begun and is begun again.
    discard(print);
    error = system.error ? system.error : begin(print, system.user, printer, job);
    if (error) discard(print);
  }
  SetLastError(error);
  return !error;
}

static BOOL WINAPI writePort(HANDLE port, LPBYTE bytes, DWORD size, LPDWORD written) {
  auto &print = *(Print *)port;
  *written = 0;
  if (!print.file) return SetLastError(ERROR_INVALID_HANDLE), FALSE;
  if (!print.error && !WriteFile(print.file, bytes, size, written, nullptr)) print.error = GetLastError();
  // The spooler would offer the rest again, for ever.
  if (!print.error && *written < size) print.error = ERROR_DISK_FULL;
  // Windows asks whether to try again. What comes then, behind a gap, must not pass for printed.
  return SetLastError(print.error), !print.error;
}

static BOOL WINAPI readPort(HANDLE, LPBYTE, DWORD, LPDWORD read) {
  *read = 0;
  SetLastError(ERROR_NOT_SUPPORTED);
  return FALSE;
}

static BOOL WINAPI endDoc(HANDLE port) {
  auto &print = *(Print *)port;
  if (!print.file) return TRUE;
  AsSystem system;
  const bool isPrint =
      !print.error && isWhole(print.file) && FlushFileBuffers(print.file) && !isCancelled(print) && giveName(print);
  const HANDLE printer = print.printer;
  print.printer = nullptr;
  if (isPrint) close(print);
  else discard(print);
  // Without this word the spooler takes the job for unfinished. Once it is said, the print is looked for.
  SetJobW(printer, print.job, 0, nullptr, JOB_CONTROL_SENT_TO_PRINTER);
  ClosePrinter(printer);
  return TRUE;
}

/**
 * The size that is missing is asked for by a first call without room. The texts stand at its end: behind our row, the
 * spooler has the next monitor write his.
 */
static BOOL WINAPI enumPorts(HANDLE, LPWSTR, DWORD level, LPBYTE room, DWORD size, LPDWORD needed, LPDWORD count) {
  static const wchar_t name[] = L"Ostrel PDF " MARK;
  *count = 0;
  if (level != 1 && level != 2) return SetLastError(ERROR_INVALID_LEVEL), FALSE;
  const DWORD row = level == 1 ? sizeof(PORT_INFO_1W) : sizeof(PORT_INFO_2W);
  *needed = row + sizeof PORT + sizeof name;
  if (!room || size < *needed) return SetLastError(ERROR_INSUFFICIENT_BUFFER), FALSE;
  const auto monitor = (wchar_t *)room + size / sizeof(wchar_t) - ARRAYSIZE(name), port = monitor - ARRAYSIZE(PORT);
  memcpy(port, PORT, sizeof PORT);
  memcpy(monitor, name, sizeof name);
  if (level == 1) ((PORT_INFO_1W *)room)->pName = port;
  else *(PORT_INFO_2W *)room = {port, monitor, monitor, PORT_TYPE_WRITE, 0};
  *count = 1;
  return TRUE;
}

/** There is one port, for as long as there is the monitor: no other can be added, and none configured or deleted. */
static BOOL WINAPI openXcv(HANDLE, LPCWSTR, ACCESS_MASK access, PHANDLE xcv) {
  static const wchar_t user[] = L"";
  return *xcv = (HANDLE)(access & SERVER_ACCESS_ADMINISTER ? PORT : user), TRUE;
}
static DWORD WINAPI dataXcv(HANDLE xcv, LPCWSTR order, PBYTE name, DWORD size, PBYTE, DWORD, PDWORD needed) {
  if (needed) *needed = 0;
  // Windows leaves it to us to ask who orders something.
  if (xcv != PORT) return ERROR_ACCESS_DENIED;
  const bool isOurs = !wcscmp(order, L"AddPort") && name && size == sizeof PORT && !memcmp(name, PORT, sizeof PORT);
  return isOurs ? ERROR_SUCCESS : ERROR_NOT_SUPPORTED;
}
static BOOL WINAPI closeXcv(HANDLE) { return TRUE; }
static void WINAPI shutDown(HANDLE) {}

/** What a power cut has left. Nobody can delete what another job still writes. */
static void sweep() {
  Path spool, path;
  const HANDLE folder = openSpool(spool);
  if (folder == INVALID_HANDLE_VALUE) return;
  WIN32_FIND_DATAW found;
  const bool fits = SUCCEEDED(StringCchPrintfW(path, MAX_PATH, L"%ls\\impression-*.part", spool));
  const HANDLE search = fits ? FindFirstFileW(path, &found) : INVALID_HANDLE_VALUE;
  if (search != INVALID_HANDLE_VALUE) {
    do
      if (SUCCEEDED(StringCchPrintfW(path, MAX_PATH, L"%ls\\%ls", spool, found.cFileName))) DeleteFileW(path);
    while (FindNextFileW(search, &found));
    FindClose(search);
  }
  CloseHandle(folder);
}

extern "C" __declspec(dllexport) LPMONITOR2 WINAPI InitializePrintMonitor2(PMONITORINIT, PHANDLE monitor) {
  static MONITOR2 functions = {};
  functions.cbSize = sizeof functions;
  functions.pfnEnumPorts = enumPorts;
  functions.pfnOpenPort = openPort;
  functions.pfnStartDocPort = startDoc;
  functions.pfnWritePort = writePort;
  functions.pfnReadPort = readPort;
  functions.pfnEndDocPort = endDoc;
  functions.pfnClosePort = closePort;
  functions.pfnXcvOpenPort = openXcv;
  functions.pfnXcvDataPort = dataXcv;
  functions.pfnXcvClosePort = closeXcv;
  functions.pfnShutdown = shutDown;
  sweep();
  *monitor = (HANDLE)PORT;
  return &functions;
}
