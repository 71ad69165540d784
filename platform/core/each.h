#pragma once
// EACH(m, a, b, c) expands to m(a) m(b) m(c), for up to 300 names. The first eight names have macros of their own,
// because the repeated scans that expand the others take longer to compile.
#define EACH(m, ...) __VA_OPT__(EACH_A(m, __VA_ARGS__))
#define EACH_A(m, a, ...) m(a) __VA_OPT__(EACH_B(m, __VA_ARGS__))
#define EACH_B(m, a, ...) m(a) __VA_OPT__(EACH_C(m, __VA_ARGS__))
#define EACH_C(m, a, ...) m(a) __VA_OPT__(EACH_D(m, __VA_ARGS__))
#define EACH_D(m, a, ...) m(a) __VA_OPT__(EACH_E(m, __VA_ARGS__))
#define EACH_E(m, a, ...) m(a) __VA_OPT__(EACH_F(m, __VA_ARGS__))
#define EACH_F(m, a, ...) m(a) __VA_OPT__(EACH_G(m, __VA_ARGS__))
#define EACH_G(m, a, ...) m(a) __VA_OPT__(EACH_H(m, __VA_ARGS__))
#define EACH_H(m, a, ...) m(a) __VA_OPT__(EACH_MORE(EACH_1(m, __VA_ARGS__)))
#define EACH_1(m, a, ...) m(a) __VA_OPT__(EACH_2(m, __VA_ARGS__))
#define EACH_2(m, a, ...) m(a) __VA_OPT__(EACH_3(m, __VA_ARGS__))
#define EACH_3(m, a, ...) m(a) __VA_OPT__(EACH_4(m, __VA_ARGS__))
#define EACH_4(m, a, ...) m(a) __VA_OPT__(EACH_5(m, __VA_ARGS__))
#define EACH_5(m, a, ...) m(a) __VA_OPT__(EACH_6(m, __VA_ARGS__))
#define EACH_6(m, a, ...) m(a) __VA_OPT__(EACH_7(m, __VA_ARGS__))
#define EACH_7(m, a, ...) m(a) __VA_OPT__(EACH_8(m, __VA_ARGS__))
#define EACH_8(m, a, ...) m(a) __VA_OPT__(EACH_AGAIN EACH_EMPTY()()(m, __VA_ARGS__))
#define EACH_EMPTY()
#define EACH_AGAIN() EACH_1
#define EACH_MORE(...) EACH_M2(EACH_M2(EACH_M2(EACH_M2(__VA_ARGS__))))
#define EACH_M2(...) EACH_M1(EACH_M1(EACH_M1(EACH_M1(__VA_ARGS__))))
#define EACH_M1(...) EACH_M0(EACH_M0(EACH_M0(__VA_ARGS__)))
#define EACH_M0(...) __VA_ARGS__
