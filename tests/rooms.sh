#!/usr/bin/env bash
# Fails on an #include or a declared class that breaks the order of the house. Rooms see only those below them.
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
# The engine's doors to the player's account: Framework::user, CommonVariables::MainApp and UsersMessages.
doors="FwUser|Application|Inbox"
status=0
for room in *; do
  allowed=${sees[$room]}
  [ -n "$allowed" ] || { echo "src/$room is no room of the house" >&2; status=1; continue; }
  wrong=$(grep -rnE '^ *# *include +"[a-z0-9]+/' "$room" | grep -vE "\"(${allowed// /|}|embedded)/")
  [ -z "$wrong" ] || { printf '%s may not see:\n%s\n' "$room" "$wrong" >&2; status=1; }
  # A class whose header stands in a room above.
  above=$(find . -name '*.h' | grep -vE "^\./(${allowed// /|})/" | sed 's|.*/||; s|\.h$||' | grep -vxE "$doors" | paste -sd '|')
  wrong=$([ -z "$above" ] || grep -rnE "^(class|struct) ($above);" "$room")
  [ -z "$wrong" ] || { printf '%s may not know:\n%s\n' "$room" "$wrong" >&2; status=1; }
done

# Of each folder of screens the others know one header.
for folder in screens/*/; do
  folder=${folder%/}
  fronts=$(grep -rhoE --exclude-dir="${folder#*/}" "\"$folder/[^\"]+" screens app | sort -u)
  [ "$(wc -l <<<"$fronts")" -le 1 ] ||
    { printf '%s has more than one front:\n%s\n' "$folder" "$fronts" >&2; status=1; }
done
# Folders of the player's account stand on each other in this order; each sees only those before it.
below=""
for folder in player server page friends products analytics billing shop lives boosters wheel mail promotions levels facade; do
  below+="${below:+|}$folder"
  wrong=$(grep -rnE '"account/' "account/$folder" | grep -vE "\"account/($below)/")
  [ -z "$wrong" ] || { printf 'account/%s may not see:\n%s\n' "$folder" "$wrong" >&2; status=1; }
done
unknown=$(ls account | grep -vxE "$below")
[ -z "$unknown" ] || { echo "account/$unknown has no place in the order of account/" >&2; status=1; }
exit $status
