# What ./run, ./test and ./bench share: install the missing packages, then build. Quick when nothing is to do.
# All messages go to standard error, so that a script's own output stays clean.

top=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
packages=(g++ cmake ninja-build ccache git zlib1g-dev liblz4-dev libpcre2-dev libdouble-conversion-dev
          libintelrdfpmath-dev libffi-dev libmd4c-html0-dev libmd4c-dev libgtest-dev libgmock-dev lld
          qt6-base-dev qt6-qpa-plugins libgl-dev libcups2-dev libx11-dev libxcb1-dev libxcb-xinput-dev fonts-dejavu-core fonts-liberation2)

test_packages=(curl libc6-dbg python3 python3-numpy python3-lz4 python3-dbus python3-gi
               dbus-daemon at-spi2-core xvfb xdotool openbox trayer imagemagick openssl libnss3-tools poppler-utils xclip xauth locales tmux gdb)

# What is done without where Debian lacks the packages, as a release may that has dropped one of them.
extras=('.NET: libmono-2.0-dev mono-mcs libmono-system-data4.0-cil libmono-system-windows-forms4.0-cil
               libmono-system-net-http4.0-cil libmono-system-xml-linq4.0-cil'
        'HTMLRenderer: qt6-webengine-dev qt6-websockets-dev')
test_extras=('the checks by clang: clang-format-19 clang-19 libclang-rt-19-dev' 'databases of .NET: libmono-sqlite4.0-cil')

fail() { echo "$*" >&2; exit 1; }

[ "$(uname -m)" = x86_64 ] || fail "This needs a processor of the family x86-64, and this machine has $(uname -m)."

missing_packages() {
  comm -23 <(printf '%s\n' "$@" | sort) \
           <(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "$@" 2>/dev/null | sed -n 's/^installed //p' | sort)
}

# install_packages PACKAGE...
install_packages() (
  command -v dpkg-query >/dev/null || fail "This set-up knows Debian only. Install the likes of: $*"
  [ -n "$(missing_packages "$@")" ] || exit 0
  exec 9</var/lib/dpkg; flock 9   # one installation at a time, whoever runs it from whichever clone
  missing=$(missing_packages "$@")
  [ -n "$missing" ] || exit 0
  as_root=
  if [ "$(id -u)" != 0 ]; then
    command -v sudo >/dev/null || fail "These packages are missing, and there is no sudo to install them:" $missing
    as_root=sudo
  fi
  echo "Installing" $missing "..." >&2
  apt="$as_root env DEBIAN_FRONTEND=noninteractive apt-get -qq -o DPkg::Lock::Timeout=900"
  messages=$($apt update 2>&1 && $apt install -y --no-install-recommends $missing 2>&1) ||
    fail "$messages"$'\n'"The packages could not be installed."
)

# install_extras 'WHAT: PACKAGE...'...: what cannot be installed is left out, and not tried again in this clone.
install_extras() {
  local extra left_out=$top/build/left_out
  for extra; do
    extra=$(echo $extra)   # on one line
    if [ -z "$(missing_packages ${extra#*: })" ] || grep -qsxF "$extra" "$left_out"; then continue; fi
    install_packages ${extra#*: } && continue
    echo "Going on without ${extra%%: *}. Without the file $left_out it is tried again." >&2
    { mkdir -p "$top/build" && echo "$extra" >>"$left_out"; } 2>/dev/null || true   # another user's clone
  done
}

# build PRESET [CMAKE-BUILD-OPTION...]
build() (
  preset=$1 folder=$top/build/$1; shift
  cd "$top" || exit 1
  if [ -e "$folder/build.ninja" ] && [ ! -w "$folder" ]; then   # another user has built it, and may be doing so now
    exec 9<"$folder/.lock"; flock -s 9
    newer=$(find src include docs cmake CMakeLists.txt -type f -newer "$folder/.built" -print -quit 2>&1)
    [ -z "$newer" ] || fail "$top has changed since it was built, and only $(stat -c %U "$folder") may build it."
    exit 0
  fi
  mkdir -p "$folder" || exit 1
  exec 9>"$folder/.lock"; flock 9   # a second caller waits for the first and then finds all done
  configured_in=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$folder/CMakeCache.txt" 2>/dev/null)
  if [ ! -f "$folder/build.ninja" ] || [ ! "$configured_in" -ef "$top" ]; then   # or the clone was moved or copied
    messages=$(cmake --fresh --preset "$preset" -DZALVOR_JOINED=ON 2>&1 9>&-) || fail "$messages"
  fi
  touch "$folder/.begun"
  export CCACHE_DEPEND=1   # the compiler says which headers it has read, so nobody reads them twice
  # Progress is one line, written over; the compiler's messages are shown when it fails.
  cmake --build "$folder" "$@" 2>&1 9>&- | tee "$folder/build.log" | show_progress "$preset"
  [ "${PIPESTATUS[0]}" = 0 ] || fail "$(grep -v '^\[[0-9/]*\] ' "$folder/build.log" | tail -n 200)"
  mv "$folder/.begun" "$folder/.built"   # what has changed since then is not in it
)

show_progress() {
  local line shown=
  while IFS= read -r line; do
    [[ -t 2 && $line =~ ^\[[0-9]+/[0-9]+\] ]] || continue
    shown=1; printf '\r\033[KBuilding %s %s' "$1" "${BASH_REMATCH[0]}" >&2
  done
  [ -z "$shown" ] || printf '\r\033[K' >&2
}
