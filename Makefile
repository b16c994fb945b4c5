.PHONY: all build run designer test asan setup install install-engine clean

# Without it Java takes no file names in Japanese.
export LANG ?= C.UTF-8

all build: setup
	@cmake --preset release >/dev/null
	@cmake --build --preset release

# A folder in which all is built stays so.
run:
	@scripts/setup.sh engine
	@[ -f build/build.ninja ] || cmake --preset engine >/dev/null
	@cmake --build build --target invoice
	@mkdir -p out
	@build/bin/invoice samples/forms/invoice.oxf samples/data/invoices.csv out
	@ls out/invoices.pdf out/INV-*.png

designer: setup
	@cmake --preset release >/dev/null
	@cmake --build --preset release --target oxelreport101
	@build/bin/oxelreport101

test: build
	@ctest --preset release --parallel $$(nproc)

# The same tests under AddressSanitizer and UBSan. The option keeps the search for leaks from guessing
# where loaded libraries have their thread-local data: a wrong guess ends the test.
asan: setup
	@cmake --preset asan >/dev/null
	@cmake --build --preset asan
	@ASAN_OPTIONS=intercept_tls_get_addr=0 ctest --preset asan --parallel $$(nproc)

install: setup
	@scripts/install.sh release -DBUILD_TESTING=OFF

# The libraries for C programs alone, and for Java where there is a JDK.
install-engine:
	@scripts/setup.sh engine
	@scripts/install.sh engine

setup:
	@scripts/setup.sh

clean:
	rm -rf build build-asan build-tsan out
