#!/usr/bin/env bash
# The rooms of the house see only those below them: fails on an #include that points up or sideways.
cd "$(dirname "$0")/../src" || exit 1
declare -A sees=(
  [base]="base"
  [platform]="base platform"
  [match3]="base match3"
  [engine]="base platform match3 engine"
  [account]="base platform match3 engine account"
  [ui]="base platform match3 engine account ui"
  [board]="base platform match3 engine account ui board"
  [screens]="base platform match3 engine account ui board screens"
  [app]="base platform match3 engine account ui board screens app"
)
status=0
for room in *; do
  allowed=${sees[$room]}
  [ -n "$allowed" ] || { echo "src/$room is no room of the house" >&2; status=1; continue; }
  wrong=$(grep -rnE '^ *# *include +"[a-z0-9]+/' "$room" | grep -vE "\"(${allowed// /|}|embedded)/")
  [ -z "$wrong" ] || { printf '%s may not see:\n%s\n' "$room" "$wrong" >&2; status=1; }
done
exit $status
