# Shared by ./play, ./test and the scripts beside this one. Expects the project's root as the working directory.

# QEL_PRESET=dev chooses the quick build of CMakePresets.json, for ./play, ./test and the examples alike.
play_preset=${QEL_PRESET:-play}
test_preset=${QEL_PRESET:-test}

# A service or a container may not set HOME, but Bash knows the user's.
export HOME=${HOME-~}

say() { printf '==> %s\n' "$*" >&2; }
fail() { printf 'error: %s\n' "$*" >&2; exit 1; }

install_packages() {
  command -v dpkg-query >/dev/null || fail "this is no Debian system: install what scripts/packages.txt lists, then use the CMake presets"
  local wanted installed missing
  wanted=$(sed 's/#.*//' scripts/packages.txt | xargs -n1 | sort -u)
  installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u)
  missing=$(comm -23 <(echo "$wanted") <(echo "$installed") | xargs)
  [ -n "$missing" ] || return 0

  local as_root=()
  if [ "$(id -u)" != 0 ]; then
    # Not `sudo -v`: that can ask for a password of someone who may run everything without one.
    { command -v sudo >/dev/null && sudo true; } ||
      fail "packages are missing and installing needs root: apt-get install --no-install-recommends $missing"
    as_root=(sudo)
  fi
  say "Installing $(wc -w <<<"$missing") of the packages in scripts/packages.txt (build/install.log shows the progress)"
  mkdir -p build
  "${as_root[@]}" apt-get update >build/install.log 2>&1 || true
  # shellcheck disable=SC2086
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends \
    -o DPkg::Lock::Timeout=300 $missing >>build/install.log 2>&1 || # a new system is often busy updating itself
    fail "could not install the packages; is the network up? (apt's own words: build/install.log)"
}

# What root has built, as with `sudo ./play`, nobody else can change.
fail_to_build() {
  [ -z "$(find build ! -user "$(id -u)" ! -writable -print -quit 2>/dev/null)" ] ||
    fail "$1: the folder build/ belongs to another user, at least in part. Remove it: sudo rm -r build"
  fail "$1"
}

# build PRESET TARGET...  One at a time for each preset: two would overwrite each other's files.
build() {
  local preset=$1 lock
  shift
  command -v clang++-19 >/dev/null || fail "no compiler: clang++-19 is not on the PATH"
  { mkdir -p "build/$preset" && exec {lock}<"build/$preset"; } || fail_to_build "the build can't start"
  flock --nonblock "$lock" || { say "Waiting for another build to finish" && flock "$lock"; }
  if [ ! -f "build/$preset/build.ninja" ]; then
    say "Configuring build/$preset (the first build takes some minutes)"
    cmake --preset "$preset" --log-level=WARNING >/dev/null || fail_to_build "CMake could not configure the project"
  fi
  say "Building"
  ninja -C "build/$preset" "$@" >&2 || fail_to_build "the build failed"
  scripts/editor-commands "build/$preset"
  exec {lock}<&-
}
