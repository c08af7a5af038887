# Sourced by till and check: installs what is missing and builds. Runs in the project's folder.

say() { printf '%s\n' "$*"; }
stop() { printf '%s\n' "$*" >&2; exit 1; }

install_packages() {
  local wanted missing
  read -r -d '' -a wanted < tools/packages || true
  missing=$(comm -23 <(printf '%s\n' "${wanted[@]}" | sort) \
                     <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' 2>/dev/null | sed -n 's/^installed //p' | sort))
  [ -n "$missing" ] || return 0
  missing=$(echo $missing)
  local root=
  if [ "$(id -u)" != 0 ]; then
    local as_root="su - -c"
    ! command -v sudo > /dev/null || as_root="sudo sh -c"
    sudo -n true 2>/dev/null || stop "Some packages are missing. Install them and start again:
  $as_root 'apt-get update && apt-get install -y --no-install-recommends $missing'"
    root=sudo
  fi
  say "Installing $missing"
  local log
  log=$(mktemp)
  { $root apt-get update -qq && $root env DEBIAN_FRONTEND=noninteractive \
      apt-get install -y -qq --no-install-recommends $missing; } > "$log" 2>&1 ||
    stop "$(tail -n 5 "$log")
The packages could not be installed; the whole output is in $log."
  rm -f "$log"
}

# build PRESET [TARGET]: quiet unless it fails
build() {
  local preset=$1 target=${2:-all}
  mkdir -p build
  say "Building ($preset)"
  { cmake --preset "$preset" && cmake --build "build/$preset" --target "$target"; } > "build/$preset.log" 2>&1 ||
    stop "$(grep -m 12 -E 'error|Error|FAILED' "build/$preset.log" || tail -n 12 "build/$preset.log")
The build failed; the whole output is in build/$preset.log."
}
