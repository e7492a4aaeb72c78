#!/bin/sh
# `run` in a folder with an odd name, which is then moved, and twice at once. Nothing is installed or built: small scripts
# stand in for the commands that would do it, and write down what they are told.
set -eu
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT
project="$place/the game (1)"
mkdir -p "$project/cmake" "$place/bin" "$place/home"
cp "$(dirname "$0")/../run" "$project"
cp "$(dirname "$0")/../cmake/install.sh" "$project/cmake"
export PATH="$place/bin:$PATH" HOME="$place/home" DISPLAY=:0 place
unset XDG_DATA_HOME

stand_in() { cat > "$1"; chmod +x "$1"; }
stand_in "$place/bin/dpkg-query" <<'END'
#!/bin/sh
echo "ok installed"
END
stand_in "$place/bin/cmake" <<'END'
#!/bin/sh
echo "cmake $*" >> "$place/told"
mkdir -p build/release
echo "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" > build/release/CMakeCache.txt
touch build/release/build.ninja
END
make_programs() {
    mkdir -p "$1"
    stand_in "$1/server" <<'END'
#!/bin/sh
for folder; do :; done
echo key > "$folder/key.public"
echo 127.0.0.1:1:2 > "$folder/address"
exec sleep 60
END
    stand_in "$1/game" <<'END'
#!/bin/sh
echo "game $1 $2" >> "$place/told"
while [ -e "$place/playing" ]; do sleep 0.1; done
END
}
make_programs "$project/build/release"

expect() { # expect WHAT LINES: what was told since the last time.
    if [ "$(cat "$place/told")" != "$2" ]; then
        printf '%s:\n%s\ninstead of\n%s\n' "$1" "$(cat "$place/told")" "$2"
        exit 1
    fi
    rm "$place/told"
}
configure='cmake --fresh --preset release'
build='cmake --build --preset release'
play='game 127.0.0.1:1:2 key'

"$project/run"
expect "the first start" "$configure
$build
$play"
"$project/run"
expect "the next start" "$build
$play"
mv "$project" "$place/moved"
ln -s "$place/moved/run" "$place/tower"
touch "$place/playing"
"$place/tower" &
first=$!
until grep -qs game "$place/told"; do sleep 0.1; done
if "$place/tower" 2>"$place/said"; then
    echo "a second window opened"
    exit 1
fi
grep -q "open already" "$place/said"
rm "$place/playing"
wait $first
expect "a moved project, started by a link" "$configure
$build
$play"

mv "$place/moved" "$place/Tom's games"
if "$place/Tom's games/run" 2>"$place/said"; then
    echo "a folder that can't be built in was taken"
    exit 1
fi
[ "$(wc -l <"$place/said")" = 1 ]
grep -q "with ' in its path" "$place/said"
