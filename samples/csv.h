/* Reads a small CSV file whose first line names the columns. */
#ifndef CSV_H
#define CSV_H

#include <stdio.h>
#include <stdlib.h>
#include <string.h>

enum { CSV_COLUMNS = 32 };

typedef struct {
    char* text; /* the whole file, cut into cells */
    int rows;   /* the line of names is row 0 */
    char* (*cells)[CSV_COLUMNS];
} Csv;

/* Cuts the next cell out of the text; *end is the character that ended it. */
static char* csvCell(char** at, char* end) {
    char *from = *at, *to = *at, *cell = *at;
    int quoted = 0;
    for (; *from && (quoted || !strchr(",\r\n", *from)); ++from)
        if (*from != '"')
            *to++ = *from;
        else if (quoted && from[1] == '"')
            *to++ = *from++;
        else
            quoted = !quoted;
    *end = *from;
    if (*from == '\r' && from[1] == '\n') ++from;
    *at = *from ? from + 1 : from;
    *to = '\0';
    return cell;
}

/* 0 when the file cannot be read. */
static int csvRead(Csv* csv, const char* path) {
    FILE* file = fopen(path, "rb");
    if (!file) return 0;
    fseek(file, 0, SEEK_END);
    const long size = ftell(file);
    if (size < 0) { /* a pipe */
        fclose(file);
        return 0;
    }
    rewind(file);
    csv->text = calloc((size_t)size + 1, 1);
    csv->cells =
        calloc((size_t)size + 1, sizeof *csv->cells); /* pages nobody touches cost nothing */
    csv->rows = 0;
    const int good =
        csv->text && csv->cells && fread(csv->text, 1, (size_t)size, file) == (size_t)size;
    fclose(file);
    if (!good) return 0;
    char* at = csv->text;
    while (*at) {
        char end = ',';
        for (int column = 0; end == ','; ++column) {
            char* cell = csvCell(&at, &end);
            if (column < CSV_COLUMNS) csv->cells[csv->rows][column] = cell;
        }
        ++csv->rows;
    }
    return 1;
}

static const char* csvGet(const Csv* csv, int row, const char* name) {
    for (int column = 0; column < CSV_COLUMNS && csv->cells[0][column]; ++column)
        if (strcmp(csv->cells[0][column], name) == 0)
            return csv->cells[row][column] ? csv->cells[row][column] : "";
    return "";
}

static void csvFree(Csv* csv) {
    free(csv->cells);
    free(csv->text);
}

#endif
