console.log('Ostrel PDF');
