# Installs what is missing of the given Debian packages. Sourced by `run` and `test`.
install_packages() {
    missing=
    for package; do
        dpkg-query -W -f '${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing="$missing $package"
    done
    [ -z "$missing" ] && return
    as_root=
    if [ "$(id -u)" != 0 ]; then
        as_root=sudo
        if ! command -v sudo >/dev/null; then
            echo "Install these packages as root, then try again:$missing" >&2
            exit 1
        fi
    fi
    echo "Installing$missing"
    $as_root apt-get update -q
    # shellcheck disable=SC2086
    DEBIAN_FRONTEND=noninteractive $as_root apt-get install -q -y --no-install-recommends $missing
}

game_packages="g++ cmake ninja-build pkgconf libsdl2-dev libgles-dev libfreetype-dev libwebp-dev libpng-dev \
libjpeg62-turbo-dev zlib1g-dev libzip-dev libsimdjson-dev libpugixml-dev libcurl4-openssl-dev libasio-dev libssl-dev \
libmpg123-dev libmp3lame-dev ca-certificates fonts-wqy-microhei fonts-arphic-gkai00mp"

build() { # build PRESET
    [ -f "build/$1/build.ninja" ] || cmake --preset "$1"
    cmake --build --preset "$1"
}
