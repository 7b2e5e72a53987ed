#!/usr/bin/env bash
# Makes the pictures of this folder with ImageMagick: 20 x 10 pixels in quarters, red and green above blue and yellow,
# 300 x 150 dots per inch. In "clear" pictures the yellow quarter is transparent, in "half" pictures half so; "ink"
# pictures are black but for the white upper right quarter.
set -e
cd "$(dirname "$0")"
make() { # FORMAT:FILE ARGUMENTS...
    local target=$1
    shift
    convert -size 10x5 \( xc:red xc:lime +append \) \( xc:blue xc:yellow +append \) -append +repage \
        -units PixelsPerInch -density 300x150 -depth 8 "$@" \
        -define png:exclude-chunks=date,time,gAMA,cHRM,bKGD "$target"
}
clear=(-transparent yellow)
half=(-alpha set -channel A -region 10x5+10+5 -evaluate set 50% +region +channel)
ink=(-fill black -opaque red -opaque blue -opaque yellow -fill white -opaque lime -type Bilevel)

make BMP3:plain24.bmp
make BMP3:plain4.bmp -type Palette -compress None
make BMP3:runs.bmp -type Palette -compress RLE
make BMP:plain16.bmp -define bmp:subtype=RGB565
make BMP:half.bmp "${half[@]}"
make BMP3:ink.bmp "${ink[@]}"
make PCX:plain.pcx -type Palette
make TIFF:plain.tif -compress None
make TIFF:packed.tif -compress LZW -define tiff:endian=msb
make TIFF:planes.tif -interlace plane
make TIFF:palette.tif -type Palette
make TIFF:ink.tif "${ink[@]}" -compress Group4
make TIFF:half.tif "${half[@]}" -compress Zip
make GIF:plain.gif
make GIF:interlaced.gif -interlace GIF
make GIF:clear.gif "${clear[@]}"
make PNG24:plain.png
make PNG24:interlaced.png -interlace PNG
make PNG8:clear.png "${clear[@]}"
make PNG32:half.png "${half[@]}"
make PNG48:deep.png
make PNG:ink.png "${ink[@]}"
make JPEG:plain.jpg -quality 95 -sampling-factor 1x1
make JPEG:progressive.jpg -quality 95 -sampling-factor 1x1 -interlace JPEG
make JPEG:cmyk.jpg -quality 95 -sampling-factor 1x1 -colorspace CMYK
make JPEG:ink.jpg "${ink[@]}" -quality 95 -type Grayscale

# Three frames on a screen of 8 x 6: red; a green square at (2, 1) with a hole of 1 x 1; a blue square alone.
convert -size 8x6 -dispose none -delay 20 xc:red \
    \( -size 4x4 xc:lime -fill magenta -draw 'point 1,1' -transparent magenta -repage 8x6+2+1 \) \
    \( -delay 0 -dispose background -size 2x2 xc:blue -repage 8x6+5+3 \) -loop 0 GIF:moving.gif

# A built-in picture: red on the colour that stands for transparent.
convert -size 16x16 'xc:rgb(0,128,128)' -fill red -draw 'rectangle 0,0 7,7' BMP3:teal.bmp
