# Sourced by ./run and ./test: installs the Debian packages that are missing. Quick when there are none.

packages=(
  g++ clang-19 lld-19 llvm-19 libclang-rt-19-dev cmake ninja-build ccache pkg-config ca-certificates libsdl2-dev
  libjpeg-dev libpng-dev libgles-dev libegl-dev libgl1-mesa-dri libpango1.0-dev libcairo2-dev libopenal-dev libmpg123-dev
  libavformat-dev libswscale-dev libcurl4-openssl-dev libpugixml-dev nlohmann-json3-dev libdeflate-dev libpcre2-dev
  libfmt-dev libgtest-dev libbenchmark-dev libmp3lame-dev libssl-dev libwslay-dev liblitehtml-dev duktape-dev libsecret-1-dev
  fonts-noto-core fonts-noto-cjk fonts-noto-color-emoji fonts-quicksand
)

missing=$(comm -23 <(printf '%s\n' "${packages[@]}" | sort) \
  <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' "${packages[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort -u))

if [ -n "$missing" ]; then
  if [ "$(id -u)" != 0 ]; then
    echo "These packages are missing, and only root can install them. Run this once, then start again:" >&2
    echo "  sudo apt-get update && sudo apt-get install --no-install-recommends" $missing >&2
    exit 1
  fi
  echo "Installing" $missing
  export DEBIAN_FRONTEND=noninteractive
  apt-get update -q && apt-get install -q -y --no-install-recommends $missing || {
    echo "The packages could not be installed: apt-get says why above." >&2
    exit 1
  }
fi
