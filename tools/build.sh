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

# begin_build: nobody else builds here before end_build. False if nothing can be written here.
begin_build() {
  { mkdir -p build && exec 9<>build/lock; } 2>/dev/null || return 1
  command -v flock >/dev/null || return 0
  flock -n 9 || { say "The game is being built already; waiting." && flock 9; }
}
end_build() {
  flock -u 9 2>/dev/null
  exec 9>&-
}

# install_packages [SECTION]: installs what tools/packages.txt names and this machine lacks.
install_packages() {
  command -v dpkg-query >/dev/null || return 0 # no Debian: CMake will say what it misses
  local wanted installed missing as_root=() log=build/packages.log
  wanted=$(awk -v section="$1" '/^\[/ { current = substr($0, 2, length - 2); next }
                                /^[^#]/ && current == section' tools/packages.txt)
  # shellcheck disable=SC2086
  installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null | sed -n 's/^installed //p')
  missing=$(grep -vxF "$installed" <<<"$wanted" | tr '\n' ' ')
  [ -n "$missing" ] || return 0

  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || fail "Packages are missing. As root, run: apt-get install $missing"
    as_root=(sudo)
  fi
  say "Installing packages${as_root[0]:+ with sudo}: $missing"
  mkdir -p build
  # shellcheck disable=SC2086
  { "${as_root[@]}" apt-get -q update &&
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
      apt-get -qy install --no-install-recommends $missing </dev/null; } >"$log" 2>&1 ||
    fail "The packages could not be installed: $(first_error "$log" '^E: ')"
}

# build PRESET TARGET...: builds what changed; a terminal shows how far it is.
build() {
  local preset=$1 folder=build/$1 log=build/$1.log
  shift
  mkdir -p build
  [[ $PWD != *[\"\#\;\\\[\]$'\n']* ]] ||
    fail "The game can't be built in $PWD: CMake stumbles over \" # ; [ ] and \\ in the names of folders."
  if ! grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt" || [ ! -f "$folder/build.ninja" ]; then
    say "Building ($preset); the first time takes a few minutes."
    cmake --fresh --preset "$preset" >"$log" 2>&1 || fail "The build can't start: $(first_error "$log" 'Error|not found')"
  fi
  (
    set -o pipefail
    cmake --build "$folder" --target "$@" 2>&1 | tee "$log" | show_progress
  ) || fail "The build failed: $(first_error "$log" 'undefined reference' 'error:' 'Error|FAILED')"
}

show_progress() {
  if [ -t 2 ]; then
    sed -un 's/^\(\[[0-9]*\/[0-9]*\]\).*/\r\1/p' | tr -d '\n' >&2
    printf '\r\033[K' >&2
  else
    cat >/dev/null
  fi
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
