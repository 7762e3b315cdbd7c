#!/usr/bin/env bash
# check.sh COMPILER HEADERS FOLDER: compiles what only Windows compiles, on a machine that has Qt's headers but not its
# libraries for Windows. The library `logos` is built in FOLDER, the other files are only checked for errors.
set -euo pipefail
compiler=$1 headers=$2 folder=$3
cd "$(dirname "$0")/../.."
mkdir -p "$folder"
flags=(-std=c++20 -I. -Wall -Wextra ${CI:+-Werror})

"$compiler" "${flags[@]}" -static -shared bitmap/*.cpp bitmap/logos.def -o "$folder/logos.dll"

sed -e "s,@CMAKE_SOURCE_DIR@,$PWD," -e 's/@PROJECT_VERSION_[A-Z]*@/1/g' -e 's/@icon_line@//' -e 's/@.*@/x/' \
  cmake/windows/program.rc.in >"$folder/program.rc"
"${compiler%-g++*}-windres" "$folder/program.rc" "$folder/program.o"

if [ ! -e "$headers/QtGui/qwindowdefs_win.h" ]; then
  echo "$0: Skipped"
  echo "Qt's headers for Windows are not installed here, so only the library logos and the resources were compiled."
  exit 77
fi

for module in Core Gui Widgets Network SerialPort Svg; do
  flags+=(-isystem "$headers/Qt$module")
done
flags+=(-isystem "$headers" -DQT_NO_CAST_TO_ASCII -DQT_NO_KEYWORDS)
# Files without #if and without system headers use only Qt and the standard library, and need no check.
mapfile -t files < <(grep -rlE --include='*.cpp' --exclude-dir={build,bitmap,benchmark,installation,tests,testing} \
  '^#(if|include <[a-z0-9_/]+\.h>)' .)
printf '%s\n' "${files[@]}" platform/makeicon.cpp | xargs -P 2 -n 1 "$compiler" "${flags[@]}" -fsyntax-only
