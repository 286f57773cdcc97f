# What "run" and "test" share. They source this from the project's folder.

# Some launchers give neither standard streams nor a home.
for stream in 0 1 2; do
  [ -e "/dev/fd/$stream" ] || eval "exec $stream<>/dev/null"
done
[ -n "$HOME" ] || unset HOME
export HOME=${HOME-~}

say() { printf '%s\n' "$*" >&2; }
fail() {
  say "$*"
  exit 1
}

# can_build: says so and is false if this is not ours to write in.
can_build() {
  local foreign
  mkdir -p build 2>/dev/null
  foreign=$(find build ! -user "$(id -u)" ! -writable -print -quit 2>/dev/null)
  if [ -n "$foreign" ]; then
    say "Nothing can be built: $PWD/$foreign belongs to $(stat -c %U "$foreign")." \
      "This makes it yours: sudo chown -R $(id -un) '$PWD/build'"
    return 1
  fi
  [ -w build ] && return
  say "Nothing can be built: $PWD is not yours to write in. Copy it into a folder of your own."
  return 1
}

# lock WHAT: nobody else makes it before unlock. Each preset has a lock of its own, so the game can be played
# while its tests are built.
lock() {
  exec 9<>"build/$1.lock" || exit 1
  command -v flock >/dev/null || return 0
  flock -n 9 || { say "Another \"run\" or \"test\" is building $1 already; waiting." && flock 9; }
}
unlock() {
  flock -u 9 2>/dev/null
  exec 9>&-
}

# install_packages [SECTION]: installs what tools/packages.txt names and this machine lacks.
install_packages() {
  command -v dpkg-query >/dev/null || return 0 # no Debian: CMake will say what it misses
  local wanted installed missing by_hand as_root=() stopped log=build/packages.log
  wanted=$(awk -v section="$1" '/^\[/ { current = substr($0, 2, length - 2); next }
                                /^[^#]/ && current == section' tools/packages.txt)
  # shellcheck disable=SC2086
  installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p')
  missing=$(grep -vxF "$installed" <<<"$wanted" | tr '\n' ' ')
  [ -n "$missing" ] || return 0

  by_hand="Packages are missing. As root, run: apt-get install $missing"
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || fail "$by_hand"
    as_root=(sudo)
  fi
  lock packages
  say "Installing packages${as_root[0]:+ with sudo}: $missing"
  "${as_root[@]}" true || fail "$by_hand" # sudo has said why
  # Ctrl+C does not stop a package that is being installed, but whatever comes after it.
  trap 'stopped=yes' INT
  # shellcheck disable=SC2086
  { "${as_root[@]}" apt-get -q update &&
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
      apt-get -qy install --no-install-recommends $missing </dev/null; } 2>&1 |
    (trap '' INT && tee "$log" | show_progress '^(.{1,70})' >/dev/null)
  [ "${PIPESTATUS[0]}" = 0 ] || [ -n "$stopped" ] ||
    fail "The packages could not be installed: $(first_error "$log" '^E: ')"
  trap - INT
  unlock
  [ -z "$stopped" ] || exit 130
}

# build PRESET TARGET...: builds what changed; a terminal shows how far it is.
build() {
  local preset=$1 folder=build/$1 log=build/$1.log
  local -x LC_ALL=C.UTF-8 # errors are looked for in English
  shift
  [[ $PWD != *[\"\#\;\\\[\]$'\n']* ]] ||
    fail "The game can't be built in $PWD: CMake stumbles over \" # ; [ ] and \\ in the names of folders."
  lock "$preset"
  if ! grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt" || [ ! -f "$folder/build.ninja" ]; then
    say "Building ($preset); the first time takes a few minutes."
    cmake --fresh --preset "$preset" >"$log" 2>&1 || fail "The build can't start: $(first_error "$log" 'Error|not found')"
  fi
  cmake --build "$folder" --target "$@" 2>&1 | tee "$log" | show_progress '^(\[[0-9]+/[0-9]+\])' >/dev/null
  [ "${PIPESTATUS[0]}" = 0 ] ||
    fail "The build failed: $(first_error "$log" 'No space left' 'undefined reference' 'error:' 'Error|FAILED')"
  unlock
}

# show_progress PATTERN: passes on what it reads, but for lines of that pattern: what its group holds only tells
# how far something is. A terminal shows the newest in place, anything else one a minute.
show_progress() {
  local line clear='' next=$((SECONDS + 60))
  [ ! -t 2 ] || clear=$'\r\033[K'
  while IFS= read -r line; do
    if [[ ! $line =~ $1 ]]; then
      printf '%s' "$clear" >&2
      printf '%s\n' "$line"
    elif [ -n "$clear" ]; then
      printf '%s%s' "$clear" "${BASH_REMATCH[1]}" >&2
    elif ((SECONDS >= next)); then
      say "${BASH_REMATCH[1]}"
      next=$((SECONDS + 60))
    fi
  done
  printf '%s' "$clear" >&2
}

# first_error LOG PATTERN...: the line that tells most (the first pattern tells more than the next), and where
# the rest stands.
first_error() {
  local log=$1 pattern line
  shift
  for pattern; do
    line=$(grep -m1 -E "$pattern" "$log") && break
  done
  printf '%s (more in %s)' "$(sed 's/^[- ]*//' <<<"${line:-$(tail -n1 "$log")}")" "$log"
}
