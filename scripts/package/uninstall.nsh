; Removes what the installer and the program have brought, and keeps what is the user's. See README.md.
;
; The program's folder comes first: who may not write there starts this file once more, as administrator. What belongs to
; the user goes last, with his own rights.

!define WINDOWS "Software\Microsoft\Windows\CurrentVersion"
!define PROFILES "SOFTWARE\Microsoft\Windows NT\CurrentVersion\ProfileList"

Var alsoSettings ; /SETTINGS: those of the present user go too
Var mayWrite ; into the program's folder
Var temporary ; folder of the user
Var stays ; what is still there at the end, and why

; Who is asked for an administrator's rights sees the maker's name.
!ifdef SIGN
  !uninstfinalize '"${SIGN}" "%1"' = 0
!endif

UninstallCaption "$(UN_CAPTION)"
UninstallButtonText "$(UN_BUTTON)"
ShowUninstDetails nevershow
UninstPage custom un.askAboutSettings un.takeAnswer
!define MUI_PAGE_HEADER_TEXT "$(UNINSTALLING)"
!define MUI_PAGE_HEADER_SUBTEXT ""
!insertmacro MUI_UNPAGE_INSTFILES
UninstPage custom un.showWhatStays

Section "un."
  SetDetailsPrint none
  SetAutoClose true
  ${If} $mayWrite == 1
    Call un.removeFile
    Call un.removePrinter
    Call un.removeProgram
  ${Else}
    Call un.removeElevated
  ${EndIf}
  ${If} $elevated == ""
    SetShellVarContext current
    Call un.removeTraces
    ${If} $alsoSettings == 1
      StrCpy $1 "$APPDATA\Ostrel PDF"
      Call un.removeProfile
      StrCpy $1 "$APPDATA\Quorvin PDF"
      Call un.removeProfile
    ${EndIf}
  ${EndIf}
SectionEnd

Function un.onInit
  SetRegView 64
  Call un.haveSafeRights
  ; Whoever starts this file itself names its folder, and may err: folders would go that are not the program's.
  ${If} $EXEFILE == "Uninstall.exe"
    StrCpy $INSTDIR $EXEDIR
  ${EndIf}
  ; NSIS gives it to its copy with a backslash at the end, and others write it short, as OSTREL~1.
  GetFullPathName $INSTDIR "$INSTDIR"
  ${If} $INSTDIR == "" ; another uninstaller has removed it
    Quit
  ${EndIf}
  System::Call 'kernel32::GetLongPathNameW(w "$INSTDIR", w .r0, i ${NSIS_MAX_STRLEN}) i .r1'
  ${If} $1 <> 0
    StrCpy $INSTDIR $0
  ${EndIf}
  ${GetParameters} $parameters
  !insertmacro readSwitch "--elevated" $elevated
  !insertmacro readSwitch "/SETTINGS" $alsoSettings

  SetShellVarContext all
  ReadRegStr $0 SHCTX "${UNINSTALL}" "InstallLocation"
  ${If} $0 == $INSTDIR
    StrCpy $forAll 1
    StrCpy $mayWrite $rights
  ${Else}
    SetShellVarContext current
    StrCpy $mayWrite 1
  ${EndIf}
  ReadRegDWORD $0 SHCTX "${UNINSTALL}" "Language"
  ${If} $0 != ""
    StrCpy $LANGUAGE $0
  ${EndIf}
  ; $TEMP is another one for an administrator, and for each session on a server.
  ReadRegStr $temporary HKCU "Environment" "TEMP"
  ExpandEnvStrings $temporary "$temporary"
  ${If} $temporary == ""
    StrCpy $temporary "$TEMP"
  ${EndIf}
FunctionEnd

; Removes the program's file, as soon as nobody runs it and no installer is at work. Nothing has been changed before.
Function un.removeFile
  ${Do}
    ${For} $1 1 10
      ${If} $lock == ""
        ClearErrors
        FileOpen $lock "$INSTDIR\installation" w
        ${If} ${Errors}
          StrCpy $lock ""
        ${EndIf}
      ${EndIf}
      ${If} $lock != ""
        Delete "${PROGRAM_FILE}"
        ${IfNot} ${FileExists} "${PROGRAM_FILE}"
          Return
        ${EndIf}
      ${EndIf}
      Sleep 500
    ${Next}
    Call un.unlock
    StrCpy $problem ${IN_USE}
    Call un.tellProblem
  ${Loop}
FunctionEnd

Function un.unlock
  ${If} $lock != ""
    FileClose $lock
    Delete "$INSTDIR\installation"
    StrCpy $lock ""
  ${EndIf}
FunctionEnd

; Comes back when the user wants to try again.
Function un.tellProblem
  StrCpy $0 "$(UN_FAILED)"
  ${If} $problem = ${NO_RIGHTS}
    StrCpy $0 "$(UN_NO_RIGHTS)"
  ${ElseIf} $problem = ${IN_USE}
    !insertmacro tellUse
  ${EndIf}
  MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "$0" /SD IDCANCEL IDRETRY again
  SetErrorLevel $problem
  Quit
  again:
FunctionEnd

Function un.removeElevated
  ${Do}
    StrCpy $problem ${NO_RIGHTS}
    StrCpy $1 "/S --elevated _?=$INSTDIR"
    !insertmacro runElevated "$INSTDIR\Uninstall.exe"
    ${If} $problem = 0
      Return
    ${EndIf}
    Call un.tellProblem
  ${Loop}
FunctionEnd

; It serves all users of the computer. Who has no rights is asked by Windows, and may decline.
Function un.removePrinter
  Call un.findRemovable
  ${If} $0 == ""
    Return
  ${EndIf}
  System::Call 'kernel32::SetEnvironmentVariableW(w "OSTREL_OWNER", w "$HWNDPARENT")'
  ; An installer that was stopped may have left the folder of a newer version.
  FindFirst $1 $2 "$INSTDIR\*"
  ${DoWhile} $2 != ""
    StrCpy $0 "$INSTDIR\$2\resources\outils\imprimante-changer.exe"
    ${If} ${FileExists} "$0"
      ExecWait '"$0" --action uninstall'
      ${Break}
    ${EndIf}
    FindNext $1 $2
  ${Loop}
  FindClose $1
FunctionEnd

; $0 is 1 when the printer is there, and nobody else has the program.
Function un.findRemovable
  Call un.findPrinter
  ${If} $0 != ""
    Call un.findOthers
    ${If} $0 == 1
      StrCpy $0 ""
    ${Else}
      StrCpy $0 1
    ${EndIf}
  ${EndIf}
FunctionEnd

; $0 is 1 when Windows will ask for an administrator.
Function un.needsRights
  StrCpy $0 $forAll
  ${If} $rights == 1
    StrCpy $0 ""
  ${ElseIf} $0 == ""
    Call un.findRemovable
  ${EndIf}
FunctionEnd

; $0 is its name, or nothing.
Function un.findPrinter
  ReadRegStr $0 HKLM "SYSTEM\CurrentControlSet\Control\Print\Printers\Ostrel PDF" "Name"
FunctionEnd

; $0 is 1 when somebody else on this computer has the program.
Function un.findOthers
  ${If} $forAll == ""
    ReadRegStr $0 HKLM "${UNINSTALL}" "InstallLocation"
    ${If} $0 != ""
      StrCpy $0 1
      Return
    ${EndIf}
  ${EndIf}
  StrCpy $1 0
  ${Do}
    EnumRegKey $2 HKLM "${PROFILES}" $1
    ${If} $2 == ""
      StrCpy $0 ""
      Return
    ${EndIf}
    IntOp $1 $1 + 1
    ReadRegStr $3 HKLM "${PROFILES}\$2" "ProfileImagePath"
    ExpandEnvStrings $3 "$3\AppData\Local\Programs\Ostrel PDF"
    ${If} $3 != "$PROFILE\AppData\Local\Programs\Ostrel PDF"
    ${OrIf} $forAll == 1 ; who uninstalls that one may have his own too
      ; The folders of others are closed: Windows refuses what is there, and does not find what isn't.
      System::Call 'kernel32::GetFileAttributesW(w "$3\Ostrel PDF.exe") i .r0 ?e'
      Pop $4
      System::Call 'kernel32::GetFileAttributesW(w "$3\nothing.exe") i ?e'
      Pop $5
      ${If} $0 <> -1
      ${OrIf} $4 <> $5
        StrCpy $0 1
        Return
      ${EndIf}
    ${EndIf}
  ${Loop}
FunctionEnd

; Stopped half way, it can start again: its entry in the list of programs and its own file go last.
Function un.removeProgram
  Delete "${PROGRAM_FILE}.new"
  Call un.removeShortcuts
  DeleteRegValue SHCTX "${WINDOWS}\Run" "Ostrel PDF"
  DeleteRegValue SHCTX "Software\RegisteredApplications" "OstrelPDF"
  DeleteRegKey SHCTX "Software\OstrelPDF"
  DeleteRegKey SHCTX "${KIND}"
  DeleteRegValue SHCTX "Software\Classes\.pdf\OpenWithProgids" "OstrelPDF.Document"
  ReadRegStr $0 SHCTX "Software\Classes\.pdf" ""
  ${If} $0 == "OstrelPDF.Document"
    DeleteRegValue SHCTX "Software\Classes\.pdf" ""
  ${EndIf}
  DeleteRegKey /ifempty SHCTX "Software\Classes\.pdf\OpenWithProgids"
  DeleteRegKey /ifempty SHCTX "Software\Classes\.pdf"

  ${Do}
    Call un.removeVersions
    ${If} $problem = 0
      ${Break}
    ${EndIf}
    Call un.tellProblem
  ${Loop}
  Call un.unlock
  DeleteRegKey SHCTX "${UNINSTALL}"
  Delete "$INSTDIR\Uninstall.exe"
FunctionEnd

; Each has a folder.
Function un.removeVersions
  StrCpy $problem 0
  FindFirst $1 $2 "$INSTDIR\*"
  ${DoWhile} $2 != ""
    StrCpy $3 $2 1
    IntOp $4 $3 + 0
    ${If} $4 == $3
      StrCpy $0 "$INSTDIR\$2"
      Call un.removeFolder
      ${If} ${FileExists} "$0\*"
        StrCpy $problem ${FAILED}
      ${EndIf}
    ${EndIf}
    FindNext $1 $2
  ${Loop}
  FindClose $1
FunctionEnd

; The folder $0. An antivirus may hold a file for a moment, and the browser those of the program's pages.
Function un.removeFolder
  Push $1
  ${For} $1 1 10
    ${IfNot} ${FileExists} "$0\*"
      ${Break}
    ${EndIf}
    Call un.tryToRemoveFolder
    ${If} ${FileExists} "$0\*"
      Sleep 500
    ${EndIf}
  ${Next}
  Pop $1
FunctionEnd

; As far as Windows lets it, and nothing to which a link leads: « RMDir /r » would follow that. The system's own command would
; not, but many a company forbids it, and it then waits for a key that nobody can press.
Function un.tryToRemoveFolder
  Push $1
  Push $2
  System::Call 'kernel32::GetFileAttributesW(w r0) i .r1'
  IntOp $1 $1 & 0x400 ; FILE_ATTRIBUTE_REPARSE_POINT
  ${If} $1 = 0
    FindFirst $1 $2 "$0\*"
    ${DoWhile} $2 != ""
      ${IfNot} ${FileExists} "$0\$2\*"
        Delete "$0\$2"
      ${ElseIf} $2 != "."
      ${AndIf} $2 != ".."
        Push $0
        StrCpy $0 "$0\$2"
        Call un.tryToRemoveFolder
        Pop $0
      ${EndIf}
      FindNext $1 $2
    ${Loop}
    FindClose $1
  ${EndIf}
  RMDir "$0"
  Pop $2
  Pop $1
FunctionEnd

; Also those that the user has renamed or moved, and those of the browser that shows the program's windows.
Function un.removeShortcuts
  StrCpy $1 "$SMPROGRAMS"
  Call un.removeShortcutsIn
  FindFirst $5 $6 "$SMPROGRAMS\*"
  ${DoWhile} $6 != ""
    ${If} $6 != "."
    ${AndIf} $6 != ".."
      StrCpy $1 "$SMPROGRAMS\$6"
      Call un.removeShortcutsIn
    ${EndIf}
    FindNext $5 $6
  ${Loop}
  FindClose $5
  StrCpy $1 "$DESKTOP"
  Call un.removeShortcutsIn
FunctionEnd

; Removes the files of the folder $1 that name the program's file: shortcuts, and tasks of the taskbar.
Function un.removeShortcutsIn
  FindFirst $2 $3 "$1\*.*-ms"
  Call un.removeFound
  FindFirst $2 $3 "$1\*.lnk"
  Call un.removeFound
FunctionEnd

Function un.removeFound
  ${DoWhile} $3 != ""
    System::Call 'kernel32::CreateFileW(w "$1\$3", i 0x80000000, i 7, p 0, i 3, i 0, p 0) p .r4'
    System::Call 'kernel32::GetFileSize(p r4, p 0) i .r7'
    IntOp $8 $7 + 2
    System::Alloc $8
    Pop $8
    System::Call 'kernel32::ReadFile(p r4, p r8, i r7, *i, p 0)'
    System::Call 'kernel32::CloseHandle(p r4)'
    ; Texts begin at any byte.
    IntOp $7 $7 / 2
    System::Call 'kernel32::FindStringOrdinal(i 0x400000, p r8, i r7, w "Ostrel PDF.exe", i -1, i 1) i .r4'
    IntPtrOp $9 $8 + 1
    System::Call 'kernel32::FindStringOrdinal(i 0x400000, p r9, i r7, w "Ostrel PDF.exe", i -1, i 1) i .r9'
    System::Free $8
    ${If} $4 >= 0
    ${OrIf} $9 >= 0
      Delete "$1\$3"
    ${EndIf}
    FindNext $2 $3
  ${Loop}
  FindClose $2
FunctionEnd

; What the program has written outside its profile.
Function un.removeTraces
  DeleteRegValue HKCU "${WINDOWS}\Run" "Ostrel PDF"
  DeleteRegValue HKCU "${WINDOWS}\Explorer\StartupApproved\Run" "Ostrel PDF"
  ; By these Windows has remembered it for « Open with ».
  DeleteRegKey HKCU "Software\Classes\Applications\Ostrel PDF.exe"
  DeleteRegValue HKCU "${WINDOWS}\Explorer\FileExts\.pdf\OpenWithProgids" "OstrelPDF.Document"
  DeleteRegValue HKCU "${WINDOWS}\ApplicationAssociationToasts" "OstrelPDF.Document_.pdf"

  ; The browser that shows the windows has entered the program into the list of programs too.
  StrCpy $1 0
  ${Do}
    EnumRegKey $2 HKCU "${WINDOWS}\Uninstall" $1
    ${If} $2 == ""
      ${Break}
    ${EndIf}
    ReadRegStr $4 HKCU "${WINDOWS}\Uninstall\$2" "DisplayName"
    ${If} $4 == "Ostrel PDF"
    ${AndIf} $2 != "OstrelPDF"
      DeleteRegKey HKCU "${WINDOWS}\Uninstall\$2"
    ${Else}
      IntOp $1 $1 + 1
    ${EndIf}
  ${Loop}
  Call un.removeShortcuts
  StrCpy $1 "$QUICKLAUNCH\User Pinned\TaskBar"
  Call un.removeShortcutsIn
  StrCpy $1 "$APPDATA\Microsoft\Windows\Recent\CustomDestinations"
  Call un.removeShortcutsIn

  ; Scripts of the program's pages, as the browser keeps them.
  StrCpy $0 "$LOCALAPPDATA\Ostrel PDF"
  Call un.removeFolder
  StrCpy $0 "$LOCALAPPDATA\Quorvin PDF"
  Call un.removeFolder
  Call un.removeTemporary
  System::Call 'shell32::SHChangeNotify(i 0x08000000, i 0, p 0, p 0)' ; SHCNE_ASSOCCHANGED
FunctionEnd

!macro un.removeTemporary PATTERN
  FindFirst $1 $2 "$temporary\${PATTERN}"
  ${DoWhile} $2 != ""
    StrCpy $0 "$temporary\$2"
    Call un.removeFolder
    FindNext $1 $2
  ${Loop}
  FindClose $1
!macroend
Function un.removeTemporary
  !insertmacro un.removeTemporary "ostrel-pdf-mise-a-jour*"
  !insertmacro un.removeTemporary "ostrel-pdf-images*"
  !insertmacro un.removeTemporary "ostrel-numerisation-*"
  !insertmacro un.removeTemporary "ostrel-twain-pages-*"
  !insertmacro un.removeTemporary "quorvin-pdf-*"
  FindFirst $1 $2 "$temporary\ostrel-pdf-pieces-jointes*"
  ${DoWhile} $2 != ""
    StrCpy $0 "$temporary\$2"
    Call un.removeLent
    FindNext $1 $2
  ${Loop}
  FindClose $1
  FindFirst $1 $2 "$temporary\Ostrel PDF*"
  ${DoWhile} $2 != ""
    StrCpy $0 "$temporary\$2\impression"
    Call un.removeFolder
    StrCpy $0 "$temporary\$2\postscript"
    Call un.removeFolder
    StrCpy $0 "$temporary\$2\pages-web"
    Call un.removeFolder
    StrCpy $0 "$temporary\$2\envoi"
    Call un.removeLent
    RMDir "$temporary\$2\Impressions"
    RMDir "$temporary\$2"
    FindNext $1 $2
  ${Loop}
  FindClose $1
FunctionEnd

; Below $0 each folder has files that another program was given. What has changed within a day may be somebody's work.
Function un.removeLent
  GetTempFileName $3
  GetFileTime "$3" $9 $4 ; in 429 s, and their parts
  Delete "$3"
  IntOp $9 $9 - 202
  FindFirst $3 $4 "$0\*"
  ${DoWhile} $4 != ""
    ${If} $4 != "."
    ${AndIf} $4 != ".."
      GetFileTime "$0\$4" $7 $8
      FindFirst $5 $6 "$0\$4\*"
      ${DoWhile} $6 != ""
        GetFileTime "$0\$4\$6" $8 $R0
        ${If} $6 != ".."
        ${AndIf} $8 > $7
          StrCpy $7 $8
        ${EndIf}
        FindNext $5 $6
      ${Loop}
      FindClose $5
      ${If} $7 < $9
        Push $0
        StrCpy $0 "$0\$4"
        Call un.removeFolder
        Pop $0
      ${EndIf}
    ${EndIf}
    FindNext $3 $4
  ${Loop}
  FindClose $3
  RMDir "$0"
FunctionEnd

; The folder $1, but not the documents in it: unsaved changes, prints without an answer, and what a save that was broken off
; has left of a file.
Function un.removeProfile
  FindFirst $2 $3 "$1\*"
  ${DoWhile} $3 != ""
    ${Select} $3
      ${Case2} "." ".."
      ${Case5} "Récupération" "Recovery" "Wiederherstellung" "Recuperación" "fichiers-prepares"
        RMDir "$1\$3"
      ${Case2} "impressions-en-attente" "enregistrement-copies"
        RMDir "$1\$3"
      ${Case} "impressions-en-attente.json"
        RMDir "$1\impressions-en-attente"
        ${IfNot} ${FileExists} "$1\impressions-en-attente\*"
          Delete "$1\$3"
        ${EndIf}
      ${Case} "reecritures-en-cours.json"
        RMDir "$1\enregistrement-copies"
        ${IfNot} ${FileExists} "$1\enregistrement-copies\*"
          Delete "$1\$3"
        ${EndIf}
      ${CaseElse}
        Delete "$1\$3"
        ${If} ${FileExists} "$1\$3\*"
          StrCpy $0 "$1\$3"
          Call un.removeFolder
        ${EndIf}
    ${EndSelect}
    FindNext $2 $3
  ${Loop}
  FindClose $2
  RMDir "$1"
FunctionEnd

Var settingsBox
Function un.askAboutSettings
  !insertmacro MUI_HEADER_TEXT "$(UN_CAPTION)" ""
  nsDialogs::Create 1018
  Pop $0
  ${NSD_CreateLabel} 0 0 100% 12u "$(UN_KEEPS)"
  Pop $0
  ${NSD_CreateCheckBox} 0 24u 100% 12u "$(UN_SETTINGS)"
  Pop $settingsBox
  ${If} $alsoSettings == 1
    ${NSD_Check} $settingsBox
  ${EndIf}
  ${NSD_CreateLabel} 12u 38u 90% 30u "$(UN_ALL_SETTINGS)"
  Pop $0
  Call un.needsRights
  ${If} $0 == 1
    ${NSD_CreateLabel} 0 76u 100% 20u "$(UN_ASKS_RIGHTS)"
    Pop $0
  ${EndIf}
  nsDialogs::Show
FunctionEnd

Function un.takeAnswer
  ${NSD_GetState} $settingsBox $alsoSettings
FunctionEnd

Function un.showWhatStays
  Call un.listWhatStays
  !insertmacro MUI_HEADER_TEXT "$(UN_DONE)" ""
  nsDialogs::Create 1018
  Pop $0
  ${NSD_CreateLabel} 0 0 100% 100% "$stays"
  Pop $0
  ${NSD_AddStyle} $0 ${SS_NOPREFIX} ; folders may have an « & »
  GetDlgItem $0 $HWNDPARENT 1
  SendMessage $0 ${WM_SETTEXT} 0 "STR:$(CLOSE)"
  nsDialogs::Show
FunctionEnd

!macro un.tellIfThere FOLDER FILES TEXT
  StrCpy $0 "${FOLDER}"
  ${If} ${FileExists} "$0\${FILES}"
    StrCpy $stays "$stays${TEXT}$\n$\n"
  ${EndIf}
!macroend
!macro un.tellUnsaved PROFILE
  !insertmacro un.tellIfThere "${PROFILE}\Récupération" "*.pdf" "$(UN_UNSAVED)"
  !insertmacro un.tellIfThere "${PROFILE}\Recovery" "*.pdf" "$(UN_UNSAVED)"
  !insertmacro un.tellIfThere "${PROFILE}\Wiederherstellung" "*.pdf" "$(UN_UNSAVED)"
  !insertmacro un.tellIfThere "${PROFILE}\Recuperación" "*.pdf" "$(UN_UNSAVED)"
!macroend
Function un.listWhatStays
  StrCpy $stays ""
  Call un.findPrinter
  ${If} $0 != ""
    Call un.findOthers
    ${If} $0 == 1
      StrCpy $stays "$(UN_PRINTER_SHARED)$\n$\n"
    ${Else}
      StrCpy $stays "$(UN_PRINTER)$\n$\n"
    ${EndIf}
  ${EndIf}
  !insertmacro un.tellUnsaved "$APPDATA\Ostrel PDF"
  !insertmacro un.tellUnsaved "$APPDATA\Quorvin PDF"
  !insertmacro un.tellIfThere "$temporary\Ostrel PDF\Impressions" "*.pdf" "$(UN_PRINTS)"
  SetShellVarContext all
  !insertmacro un.tellIfThere "$APPDATA\Ostrel PDF\Spool en attente" "*.pdf" "$(UN_WAITING)"
  ${If} $stays == ""
    StrCpy $stays "$(UN_KEEPS)"
  ${EndIf}
FunctionEnd

; At the very end its own file goes, once Windows releases it.
Function un.onUninstSuccess
  SetOutPath "$SYSDIR" ; or this process would hold the folder
  System::Call 'kernel32::SetEnvironmentVariableW(w "OSTREL_FILE", w "$EXEPATH")'
  System::Call 'kernel32::SetEnvironmentVariableW(w "OSTREL_COPY", w "$EXEDIR")'
  System::Call 'kernel32::SetEnvironmentVariableW(w "OSTREL_FOLDER", w "$INSTDIR")'
  StrCpy $0 '"$SYSDIR\cmd.exe" /d /c "for /l %i in (1,1,60) do (del /f /q "%OSTREL_FILE%" & rd "%OSTREL_COPY%" & rd "%OSTREL_FOLDER%" & if exist "%OSTREL_FILE%" "$SYSDIR\ping.exe" -n 2 127.0.0.1 >nul)"'
  System::Call '*(i 104, &v100) p .r1' ; STARTUPINFO
  System::Call '*(&v24) p .r2' ; PROCESS_INFORMATION
  System::Call 'kernel32::CreateProcessW(p 0, w r0, p 0, p 0, i 0, i 0x8000000, p 0, p 0, p r1, p r2)' ; CREATE_NO_WINDOW
FunctionEnd
