# The transforms of newer processors. These files share no function with others: see fft_spec.h.
set_source_files_properties(base/primitives/fft/fft_avx.cpp PROPERTIES COMPILE_OPTIONS "-mavx")
set_source_files_properties(base/primitives/fft/fft_avx512.cpp PROPERTIES COMPILE_OPTIONS "-mavx512f;-mtune=icelake-server")
