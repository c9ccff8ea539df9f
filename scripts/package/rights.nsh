; `haveSafeRights` finds out whether this process has the rights of an administrator: $rights is then 1.
;
; With these it must load nothing from a folder into which others can write, as they can into Windows' temporary ones.
; So NSIS gets another place for its libraries, and removes them from there at its end. It lets no script set $TEMP.

!define LIBRARY "${OUTPUT}.dll"
!system 'x86_64-w64-mingw32-gcc -Os -s -shared -nostdlib -ffreestanding -fno-tree-loop-distribute-patterns -Wall -Wextra -Werror -Wl,--entry=0 "${__FILEDIR__}/temporaryFolder.c" -o "${LIBRARY}"' = 0

!macro haveSafeRights UN
  Function ${UN}haveSafeRights
    GetTempFileName $1 "$PROGRAMFILES64"
    ClearErrors
    FileOpen $0 "$1" w
    ${If} ${Errors}
      Return
    ${EndIf}
    FileClose $0
    File "/oname=$1" "${LIBRARY}"
    StrCpy $0 "$PROGRAMFILES64"
    CallInstDLL "$1" setTemp
    Delete "$1"
    ${If} $TEMP != "$PROGRAMFILES64"
      Abort
    ${EndIf}
    StrCpy $rights 1
    ; Of those that were killed.
    FindFirst $0 $1 "$PROGRAMFILES64\ns*.tmp"
    ${DoWhile} $1 != ""
      RMDir /r "$PROGRAMFILES64\$1"
      FindNext $0 $1
    ${Loop}
    FindClose $0
  FunctionEnd
!macroend
!insertmacro haveSafeRights ""
!insertmacro haveSafeRights "un."
!delfile "${LIBRARY}"

; Has Windows ask for an administrator, and starts a program with his rights and the arguments $1. Its exit code comes into
; $problem, which stays as it is when he declines.
!macro runElevated PROGRAM
  ; SHELLEXECUTEINFO, with SEE_MASK_NOCLOSEPROCESS and SEE_MASK_NOASYNC
  System::Call '*(i 112, i 0x140, p $HWNDPARENT, w "runas", w "${PROGRAM}", w r1, w "$SYSDIR", i 0, i 0, p 0, p 0, p 0, p 0, i 0, i 0, p 0, p 0) p .r2'
  System::Call 'shell32::ShellExecuteExW(p r2) i .r0'
  ${If} $0 <> 0
    System::Call '*$2(i, i, p, p, p, p, p, i, i, p, p, p, p, i, i, p, p .r3)'
    System::Call 'kernel32::WaitForSingleObject(p r3, i -1)'
    System::Call 'kernel32::GetExitCodeProcess(p r3, *i .s)'
    Pop $problem
    System::Call 'kernel32::CloseHandle(p r3)'
  ${EndIf}
  System::Free $2
!macroend
