#!/bin/bash
# Writes assembly that stands in for a shared library: each of its functions as a jump to the real
# one, which the first call looks up (platform/on_demand.cpp). The linker keeps those that are called.
set -euo pipefail
library=$1

soname=$(readelf -d "$library" | sed -n 's/.*SONAME.*\[\(.*\)\]/\1/p')
integers=(rax rdi rsi rdx rcx r8 r9)
save=$(for i in 0 1 2 3 4 5 6; do echo "    mov %${integers[i]}, $((i * 8))(%rsp)"; done
       for i in 0 1 2 3 4 5 6 7; do echo "    movaps %xmm$i, $((64 + i * 16))(%rsp)"; done)
restore=$(sed -E 's/(mov[a-z]*) (\S+), (\S+)/\1 \3, \2/' <<<"$save")
cat <<END
    .section .note.GNU-stack,"",@progbits
    .section .rodata.on_demand,"a"
library:
    .asciz "$soname"

    # Comes with the function's slot in r11, calls it with all arguments where they were. An
    # exception finds its way through.
    .section .text.on_demand,"ax"
find:
    .cfi_startproc
    push %rbp
    .cfi_def_cfa_offset 16
    .cfi_offset %rbp, -16
    mov %rsp, %rbp
    .cfi_def_cfa_register %rbp
    and \$-16, %rsp
    sub \$192, %rsp
$save
    lea library(%rip), %rdi
    mov %r11, %rsi
    call oxFindOnDemand@PLT
    mov %rax, %r11
$restore
    leave
    .cfi_def_cfa %rsp, 8
    jmp *%r11
    .cfi_endproc
END
nm -D --defined-only "$library" | awk '
    $2 ~ /[TWi]/ && $3 !~ /^_/ {
        name = $3
        sub(/@.*/, "", name)
        if (known[name]++) next
        print "    .section .text.on_demand." name ",\"ax\""
        print "    .globl " name
        print "    .hidden " name
        print "    .type " name ", @function"
        print name ":"
        print "    jmp *1f(%rip)"
        print "0:  lea 1f(%rip), %r11"
        print "    jmp find"
        print "    .section .data.on_demand." name ",\"aw\""
        print "    .balign 8"
        print "1:  .quad 0b"
        print "    .asciz \"" name "\""
    }'
