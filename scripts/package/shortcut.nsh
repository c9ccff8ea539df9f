; A shortcut that was pinned to the taskbar stands for the program's windows, which bear the same name
; (src/main/shell/chromium/desktop/taskbarButton.ts).

!include Win\COM.nsh
!include Win\Propkey.nsh

; Path in $0.
Function joinWindows
  Push $1
  Push $2
  Push $3
  Push $4
  Push $5
  !insertmacro ComHlpr_CreateInProcInstance ${CLSID_ShellLink} ${IID_IPersistFile} r1 ""
  ${If} $1 P<> 0
    ${IPersistFile::Load} $1 '(r0, ${STGM_READWRITE})'
    ${IUnknown::QueryInterface} $1 '("${IID_IPropertyStore}", .r2)'
    ${If} $2 P<> 0
      System::Call '*${SYSSTRUCT_PROPERTYKEY}(${PKEY_AppUserModel_ID})p.r3'
      System::Call '*(&w16 "OstrelPDF")p.r4'
      System::Call '*${SYSSTRUCT_PROPVARIANT}(${VT_LPWSTR},, r4)p.r5'
      ${IPropertyStore::SetValue} $2 '(r3, r5)'
      ${IPropertyStore::Commit} $2 ""
      ${IPersistFile::Save} $1 '(r0, 1)'
      System::Free $3
      System::Free $4
      System::Free $5
      ${IUnknown::Release} $2 ""
    ${EndIf}
    ${IUnknown::Release} $1 ""
  ${EndIf}
  Pop $5
  Pop $4
  Pop $3
  Pop $2
  Pop $1
FunctionEnd
